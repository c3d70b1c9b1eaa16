/*
 * Runs the Space calls through real clients against one test cloud, from creation and paging to
 * leaving, queued messages, invitations and deleted accounts. The tests share that cloud and one
 * workspace, so Spaces made by one test are still there for the next. Order therefore counts: Ines
 * joins the organization in one test, and Jonas, who is needed in the first, deletes his account
 * in the last.
 */
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { SpaceService } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { UserService } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { samplePeople, sampleWorkspaces } from "~/packages/samples/studio.ts";
import { openChat } from "../testing/chat.ts";
import { clientOf, failureOf, signIn } from "../testing/client.ts";
import { testCloud } from "../testing/cloud.ts";

const cloud = testCloud();
const workspaceId = sampleWorkspaces[0].id;
const [maya, jonas, priya, tomas, ines] = samplePeople;

/**
 * Gives the token along with the clients, because `openChat` needs the token itself.
 */
const signedIn = async (email: string) => {
  const token = await signIn(cloud.origin, email);
  return {
    token,
    spaces: clientOf(SpaceService, cloud.origin, token),
    sessions: clientOf(SessionService, cloud.origin, token),
  };
};

test("the same request makes one Space, with files and a chat that only its people can open", async () => {
  const { spaces, sessions } = await signedIn(priya.email);
  // The blanks around the name check that it is trimmed. Both calls send this same object, so they
  // share one idempotency key.
  const request = { workspaceId, name: " Spring film ", userIds: [tomas.id], idempotencyKey: randomUUID() };
  const { space } = await spaces.createSpace(request);
  expect((await spaces.createSpace(request)).space?.id).toBe(space?.id);
  expect(space).toMatchObject({ name: "Spring film", createdBy: priya.id });
  // Only Tomas is named in the request; the creator is added by the service and comes first.
  expect(space?.members.map((one) => one.userId)).toEqual([priya.id, tomas.id]);
  expect(space?.repositoryId).toMatch(/^[0-9a-f]{32}$/);

  const place = { workspaceId, spaceId: space!.id };
  const { session } = await sessions.getMainSession(place);
  expect(session).toMatchObject({ main: true, spaceId: space?.id });
  const member = await signedIn(tomas.email);
  expect((await member.sessions.getMainSession(place)).session?.id).toBe(session?.id);
  // Jonas is in the workspace but not in this Space. He is told that it isn't found, not that he
  // lacks permission, so the answer doesn't reveal that the Space exists.
  const stranger = await signedIn(jonas.email);
  expect((await failureOf(stranger.sessions.getMainSession(place))).message).toContain("[not_found]");
});

test("Spaces come in pages, in the order they were made", async () => {
  const { spaces } = await signedIn(maya.email);
  // Earlier tests may have left Spaces that Maya can see, so the expected list starts with
  // whatever is there now.
  const before = (await spaces.listSpaces({ workspaceId })).spaces.map((one) => one.name);
  const names = ["One", "Two", "Three", "Four", "Five"];
  for (const name of names) await spaces.createSpace({ workspaceId, name, idempotencyKey: randomUUID() });
  const listed: string[] = [];
  // `more` starts as true so that the first page is asked for before there is a token to go by.
  // Five new Spaces at two a page take at least three requests, which tests the joins between
  // pages.
  for (let pageToken = "", more = true; more;) {
    const page = await spaces.listSpaces({ workspaceId, pageSize: 2, pageToken });
    listed.push(...page.spaces.map((one) => one.name));
    pageToken = page.nextPageToken;
    more = pageToken !== "";
  }
  expect(listed).toEqual([...before, ...names]);
});

test("members change what they may, and the last to leave closes the Space", async () => {
  const owner = await signedIn(priya.email);
  const created = await owner.spaces.createSpace({ workspaceId, name: "Film", userIds: [tomas.id] });
  const place = { workspaceId, spaceId: created.space!.id };
  const spaceOf = async () =>
    (await owner.spaces.listSpaces({ workspaceId })).spaces.find((one) => one.id === place.spaceId);
  // Sends only the purpose; the check that follows also shows that the name stayed as it was.
  await owner.spaces.updateSpace({ ...place, purpose: "Thirty seconds" });
  expect(await spaceOf()).toMatchObject({ name: "Film", purpose: "Thirty seconds" });

  const member = await signedIn(tomas.email);
  // Tomas is in the Space but neither started it nor is an admin. Adding people is open to members
  // in general; it is the outside address that makes the third call fail.
  const refused = [
    member.spaces.archiveSpace(place),
    member.spaces.removeSpaceMember({ ...place, userId: priya.id }),
    member.spaces.addSpaceMembers({ ...place, emails: ["new@example.com"] }),
  ];
  for (const call of refused) expect((await failureOf(call)).message).toContain("[permission_denied]");

  const { sessions } = owner;
  // Fetched while Priya is still in the Space, because afterwards `getMainSession` would refuse
  // her and there would be no id to test with.
  const { session } = await sessions.getMainSession(place);
  await owner.spaces.removeSpaceMember({ ...place, userId: tomas.id });
  // Priya removes herself as the last member, which closes the Space. Its chat must then be gone
  // even for somebody who kept the id.
  await owner.spaces.removeSpaceMember({ ...place, userId: priya.id });
  expect(await spaceOf()).toBeUndefined();
  const closed = sessions.getSession({ workspaceId, sessionId: session!.id });
  expect((await failureOf(closed)).message).toContain("[not_found]");
});

test("in a Space only its author rewrites or removes a message that waits, and anybody sends it now", async () => {
  const author = await signedIn(priya.email);
  const other = await signedIn(tomas.email);
  const { space } = await author.spaces.createSpace({ workspaceId, name: "Clay", userIds: [tomas.id] });
  const { session } = await author.sessions.getMainSession({ workspaceId, spaceId: space!.id });
  const chat = await openChat(cloud.origin, { token: author.token, sessionId: session!.id });
  await chat.send("Ask me something");
  // The open question keeps the agent waiting, so the next message is held in the queue long
  // enough to be edited.
  await chat.until(() => chat.view().questions.length === 1);
  await chat.send("Order 20 kilos of clay", { queue: true });
  await chat.until(() => chat.view().submissions.length === 1);

  const held = { workspaceId, sessionId: session!.id, submissionId: chat.view().submissions[0]!.id };
  // Tomas can open this chat, so these refusals are about who wrote the message, not about access
  // to the Space.
  for (const refused of [
    other.sessions.editSubmission({ ...held, text: "Order 200 kilos of clay" }),
    other.sessions.withdrawSubmission(held),
  ])
    expect((await failureOf(refused)).message).toContain("[permission_denied]");
  await author.sessions.editSubmission({ ...held, text: "Order 30 kilos of clay" });
  // Comes after the author's edit, so the text that arrives must be the one with 30 kilos. That
  // shows both that the edit held and that another member may send the message.
  await other.sessions.steerSubmission(held);
  await chat.answered();
  expect(chat.texts()).toContain("user: Order 30 kilos of clay");
  chat.leave();
});

test("somebody from outside joins the organization and lands in the Space", async () => {
  const admin = await signedIn(maya.email);
  // Maya has to be an admin here, since inviting an outside address is refused to others. Ines is
  // listed as invited, not yet as a member.
  const { space } = await admin.spaces.createSpace({ workspaceId, name: "Book", emails: [ines.email] });
  expect(space?.invitations).toMatchObject([{ email: ines.email }]);

  const token = await signIn(cloud.origin, ines.email);
  const organizations = clientOf(OrganizationService, cloud.origin, token);
  // The id comes from Ines's own list, because the Space itself shows only the address and the
  // expiry of an invitation.
  const { invitations } = await organizations.listOrganizations({});
  await organizations.acceptInvitation({ invitationId: invitations[0]?.id });
  const { spaces } = await clientOf(SpaceService, cloud.origin, token).listSpaces({ workspaceId });
  // The array must match in length too: Ines sees this one Space and none of the others in the
  // workspace, and her invitation is gone from it.
  expect(spaces).toMatchObject([{ id: space?.id, invitations: [] }]);
});

test("whoever deletes their account leaves the Spaces of the others", async () => {
  const { spaces } = await signedIn(maya.email);
  const { space } = await spaces.createSpace({ workspaceId, name: "Score", userIds: [jonas.id] });
  const token = await signIn(cloud.origin, jonas.email);
  await clientOf(UserService, cloud.origin, token).deleteUser({ confirmationEmail: jonas.email });
  // Read through Maya's client, so this also shows that the Space stays open for those who remain.
  const left = (await spaces.listSpaces({ workspaceId })).spaces.find((one) => one.id === space?.id);
  expect(left?.members.map((one) => one.userId)).toEqual([maya.id]);
});

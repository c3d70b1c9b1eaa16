/*
 * Checks what strangers, members and admins may do with an organization, and follows invitations,
 * removal, the member limit, the choice of a workspace and the inbox stream from end to end. The
 * tests sign in sample people, call the services through clients and compare answers or refusal
 * codes. Where a test needs the mailed link or a different member limit, it reaches into
 * running.cloud directly.
 */
import { createHash, randomUUID } from "node:crypto";
import { Code } from "@connectrpc/connect";
import { expect, test } from "vitest";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { ComputerService } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { NotificationService } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import {
  OrganizationRole,
  OrganizationService,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { sampleOrganizations, samplePeople, sampleWorkspaces } from "~/packages/samples/studio.ts";
import { clientOf, failureOf, nextOf, signIn } from "../testing/client.ts";
import { testCloud } from "../testing/cloud.ts";

const running = testCloud();
const [tidewater, harborPress] = sampleOrganizations;

/**
 * Signs the person in anew on each call, so every client carries a token of its own.
 */
async function organizationsOf(email: string) {
  return clientOf(OrganizationService, running.origin, await signIn(running.origin, email));
}

test("strangers, members and admins may each do their own part", async () => {
  const organizationId = tidewater.id;
  const [admin, member, stranger] = [
    await organizationsOf("maya@tidewater.example"),
    await organizationsOf("priya@tidewater.example"),
    await organizationsOf("ines@harborpress.example"),
  ];
  const invite = { organizationId, email: "new@example.com", role: OrganizationRole.MEMBER };
  // The order matches the codes expected below. The first client has no token; the next five calls
  // come from people without the needed role. The last two come from an admin and fail on their
  // content: "Tidewater" is the name and not the handle, and the other handle belongs to Harbor
  // Press.
  const refusals = [
    clientOf(OrganizationService, running.origin).listOrganizations({}),
    stranger.listMembers({ organizationId }),
    stranger.selectOrganization({ organizationId }),
    member.inviteMember(invite),
    member.updateOrganization({ organizationId, name: "Mine" }),
    member.removeMember({ organizationId, userId: samplePeople[0].id }),
    admin.deleteOrganization({ organizationId, confirmationSlug: "Tidewater" }),
    admin.updateOrganization({ organizationId, name: "Tidewater", slug: harborPress.slug }),
  ];
  // The calls run side by side, but Promise.all keeps the order of the list, so each code can be
  // matched to its call.
  expect(await Promise.all(refusals.map(async (call) => (await failureOf(call)).code))).toEqual([
    Code.Unauthenticated,
    Code.PermissionDenied,
    Code.PermissionDenied,
    Code.PermissionDenied,
    Code.PermissionDenied,
    Code.PermissionDenied,
    Code.InvalidArgument,
    Code.AlreadyExists,
  ]);
  // Four members are still listed, so the refused invitation and removal left no trace.
  expect((await member.listMembers({ organizationId })).members).toHaveLength(4);
});

test("an invited newcomer sees the invitation first, joins once, and lands in the workspace", async () => {
  const admin = await organizationsOf("ines@harborpress.example");
  const organizationId = harborPress.id;
  const email = "noor@example.com";
  await admin.inviteMember({ organizationId, email, role: OrganizationRole.MEMBER });
  // A second invitation to the same address is refused while the first is open.
  const again = await failureOf(admin.inviteMember({ organizationId, email, role: OrganizationRole.MEMBER }));
  expect(again.code).toBe(Code.AlreadyExists);

  // The code is taken from the newest mail, the way the newcomer would get it.
  const link = running.cloud.state.mails.at(-1)!.link!;
  const token = await signIn(running.origin, email);
  const auth = clientOf(AuthService, running.origin, token);
  const own = clientOf(OrganizationService, running.origin, token);
  const invitation = await own.lookUpInvitation({ code: new URL(link).searchParams.get("code")! });
  expect(invitation).toMatchObject({ organizationName: "Harbor Press", inviter: "Inês Duarte", yours: true });
  // An open invitation spares the newcomer the setup of a studio, yet until they accept it they
  // have no active workspace.
  expect(await auth.getSession({})).toMatchObject({ needsOnboarding: false, activeWorkspaceId: "" });

  const { invitations } = await own.listOrganizations({});
  const other = await organizationsOf("priya@tidewater.example");
  const invitationId = invitations[0]!.id;
  // Knowing the id is not enough: for anybody but the invited person the invitation counts as not
  // found. After it has been accepted, the same answer meets the invited person too, which shows
  // that it can be used once.
  expect((await failureOf(other.acceptInvitation({ invitationId }))).code).toBe(Code.NotFound);
  const { workspaceId } = await own.acceptInvitation({ invitationId });
  expect((await failureOf(own.acceptInvitation({ invitationId }))).code).toBe(Code.NotFound);
  // Accepting moves the session into the organization and leaves the introduction by the bot still
  // to be done.
  expect(await auth.getSession({})).toMatchObject({
    activeWorkspaceId: workspaceId,
    activeOrganizationId: organizationId,
    needsIntroduction: true,
  });
});

test("who leaves an organization takes their Mac along", async () => {
  const admin = await signIn(running.origin, "maya@tidewater.example");
  const priya = samplePeople.find(({ email }) => email.startsWith("priya"))!;
  const own = clientOf(ComputerService, running.origin, await signIn(running.origin, priya.email));
  // Enrolling sends only the SHA-256 digest of this token. Connecting later sends the token
  // itself, together with the computer's id, as the bearer value.
  const [computerId, token] = [randomUUID(), "bootstrap"];
  const { gatewayUrl } = await own.enrollLocalComputer({
    workspaceId: sampleWorkspaces[0].id,
    computerId,
    name: "Edit suite",
    bootstrapSha256: createHash("sha256").update(token).digest(),
    rekey: true,
  });
  // Uses the same credentials before and after the removal, so the step from 200 to 403 can only
  // come from the removal.
  const connect = async () =>
    (await fetch(gatewayUrl, { headers: { authorization: `Bearer ${computerId}:${token}` } })).status;
  expect(await connect()).toBe(200);

  const organizationId = tidewater.id;
  await clientOf(OrganizationService, running.origin, admin).removeMember({
    organizationId,
    userId: priya.id,
  });
  expect(await connect()).toBe(403);
  // The computer must also be gone from the admin's list, not just be kept from connecting.
  const { computers } = await clientOf(ComputerService, running.origin, admin).listComputers({
    organizationId,
  });
  expect(computers).toEqual([]);
});

test("a full organization says how many members it may have", async () => {
  const admin = await organizationsOf("maya@tidewater.example");
  // Relies on Tidewater being the first organization in the state. A limit of 4 leaves no room for
  // the person invited next.
  running.cloud.state.organizations[0]!.memberLimit = 4;
  const full = await failureOf(
    admin.inviteMember({
      organizationId: tidewater.id,
      email: "a@example.com",
      role: OrganizationRole.MEMBER,
    }),
  );
  // The refusal carries its reason and the limit as metadata, so a client needn't parse the
  // message. Metadata values are text, hence "4" and not the number.
  expect(full.metadata.get("x-zumo-error-code")).toBe("organization_full");
  expect(full.metadata.get("x-zumo-member-limit")).toBe("4");
});

test("choosing a workspace moves the session there, and others' are refused", async () => {
  // Signs in the default person, who must belong to the second sample workspace for the selection
  // to work. Jonas does not, so the same call is refused for him.
  const token = await signIn(running.origin);
  const workspaces = clientOf(WorkspaceService, running.origin, token);
  await workspaces.selectWorkspace({ workspaceId: sampleWorkspaces[1].id });
  expect(await clientOf(AuthService, running.origin, token).getSession({})).toMatchObject({
    activeWorkspaceId: sampleWorkspaces[1].id,
    activeOrganizationId: harborPress.id,
  });
  const jonas = clientOf(
    WorkspaceService,
    running.origin,
    await signIn(running.origin, "jonas@tidewater.example"),
  );
  const refused = await failureOf(jonas.selectWorkspace({ workspaceId: sampleWorkspaces[1].id }));
  expect(refused.code).toBe(Code.PermissionDenied);
});

test("an open inbox shows an invitation as it comes and goes, and resumes from its cursor", async () => {
  const admin = await organizationsOf("ines@harborpress.example");
  const organizationId = harborPress.id;
  const token = await signIn(running.origin, "jonas@tidewater.example");
  const inbox = clientOf(NotificationService, running.origin, token);
  // The device is looked up when the stream starts to run, so the refusal arrives with the first
  // read. Registering it afterwards makes the same call work.
  expect((await failureOf(inbox.watchInbox({ deviceId: "mac" })[Symbol.asyncIterator]().next())).code).toBe(
    Code.FailedPrecondition,
  );
  await inbox.registerDevice({ deviceId: "mac" });

  const stop = new AbortController();
  const stream = inbox.watchInbox({ deviceId: "mac" }, { signal: stop.signal })[Symbol.asyncIterator]();
  // A stream sends one message as soon as it opens. Reading it before the invitation goes out
  // ensures that the next message is about the invitation.
  expect(await nextOf(stream)).toMatchObject({ notifications: [], counts: { needsYou: 0 } });
  await admin.inviteMember({
    organizationId,
    email: "jonas@tidewater.example",
    role: OrganizationRole.MEMBER,
  });
  // Kept until the end of the test, because its nextChange is the cursor to resume from.
  const told = await nextOf(stream);
  expect(told.banners.map((one) => one.title)).toEqual(["Join Harbor Press"]);
  expect(told.counts?.needsYou).toBe(1);

  const { invitations } = await admin.listMembers({ organizationId });
  await admin.cancelInvitation({ organizationId, invitationId: invitations[0]!.id });
  // The cancelled invitation no longer counts and shows no banner, since only unread notifications
  // do.
  expect(await nextOf(stream)).toMatchObject({ counts: { needsYou: 0 }, banners: [] });
  stop.abort();

  // Resumes without a device id from before the cancellation. The cancellation gave the
  // notification a higher change number, so the same id comes once more.
  const resumed = inbox.watchInbox({ afterChange: told.nextChange });
  const first = await nextOf(resumed[Symbol.asyncIterator]());
  expect(first.notifications.map((one) => one.id)).toEqual(told.notifications.map((one) => one.id));
});

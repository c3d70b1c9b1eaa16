/*
 * Checks how people come into organizations, switch between them and leave them. The person under
 * test acts in the window, while what others do meanwhile, such as withdrawing an invitation or
 * removing a member, goes through API clients. Where two people need a window each, the second app
 * is launched on the first one's cloud, so both see the same records. Links are either followed in
 * the page or handed to the app as the system would. A visible sidebar is the sign that someone
 * has arrived inside an organization.
 */
import { expect, type Locator, type Page } from "@playwright/test";
import {
  OrganizationRole,
  OrganizationService,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { samplePeople, sampleWorkspaces } from "~/packages/samples/studio.ts";
import { clientOf, signIn } from "~/stand-ins/cloud/testing/client.ts";
import { launch, test, type Launched } from "./launch.ts";
import { openChat } from "./open-chat.ts";
import { openFromOutside } from "./open-from-outside.ts";
import { signInByCode } from "./sign-in.ts";

const [maya] = samplePeople;
const founder = samplePeople.find(({ email }) => email.startsWith("tomas"))!;
const ben = "ben@acme.example";
/**
 * Taken by position, as is the person above, so these tests depend on the order of the samples.
 */
const [tidewater, harborPress] = sampleWorkspaces;

test("one person makes an organization, and another follows the invitation into it", async () => {
  // This app starts signed out and waits for the invitation. What is left over in `second` is put
  // together again with `app` and `page` for the sign-in below.
  const { app, page, ...second } = await launch();
  const admin = await signIn(second.cloud.origin, maya.email);
  // Takes the founder out of the sample organization before their app starts, so that it opens on
  // the offer to create one.
  await clientOf(OrganizationService, second.cloud.origin, admin).removeMember({
    organizationId: tidewater.organizationId,
    userId: founder.id,
  });
  // Runs on the cloud of the app above, or the invitation made here would be unknown there.
  const first = await launch({ service: second.cloud, signedInAs: founder.email });
  await expect(first.page.getByRole("heading", { name: "No organization yet" })).toBeVisible();
  await first.page.getByRole("button", { name: "Create organization" }).click();
  const dialog = first.page.getByRole("dialog");
  await dialog.getByLabel("Name").fill("Acme Studio!");
  // The handle is made from the name: lower case, a hyphen for the space, and the exclamation mark
  // dropped.
  await expect(dialog.getByLabel("Handle")).toHaveValue("acme-studio");
  await dialog.getByRole("button", { name: "Create organization" }).click();
  await expect(sidebar(first.page)).toBeVisible();

  const invitation = await invite(first, ben);
  // The invitation is only a path with its query, so the page resolves it against its own origin.
  await page.evaluate((address) => void (location.href = address), invitation);
  await expect(page.getByRole("heading", { name: "Acme Studio!" })).toBeVisible();
  await page.getByRole("link", { name: "Sign in to join" }).click();
  // The invited address is already filled in before the sign-in types anything.
  await expect(page.getByLabel("Email address")).toHaveValue(ben);
  await signInByCode({ app, page, ...second }, ben);
  await page.getByRole("button", { name: "Join Acme Studio!" }).click();

  // The workspace's bot gets to know who joins, and asks nothing that its founder has settled.
  await page.getByLabel("Hi, I’m Zumo. What should I call you?").fill("Ben");
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Films" }).click();
  await page.getByRole("button", { name: "Done" }).click();
  await page.getByRole("button", { name: "I’m only looking around" }).click();
  await expect(sidebar(page)).toBeVisible();
  await expect(page.getByText("Hello Ben, Zumo here.")).toBeVisible();
});

test("a newcomer whose invitation was withdrawn is told so, and sees the next one come", async () => {
  const maker = await openChat();
  await invite(maker, ben);
  const { app, page } = await launch({ service: maker.cloud, signedInAs: ben });
  const join = page.getByRole("button", { name: "Join Tidewater Studio" });
  await expect(join).toBeVisible();
  const organizations = clientOf(OrganizationService, maker.cloud.origin, maker.token);
  const { organizationId } = tidewater;
  const { invitations } = await organizations.listMembers({ organizationId });
  // Cancelling needs the invitation's id, which is looked up by the address it was sent to.
  const { id: invitationId } = invitations.find(({ email }) => email === ben)!;
  await organizations.cancelInvitation({ organizationId, invitationId });

  // The button was drawn before the withdrawal, so only pressing it brings the refusal to light.
  await join.click();
  await expect(page.getByRole("heading", { name: "This invitation is no longer available" })).toBeVisible();
  // Also once the session tells that only an organization of their own is left to them.
  await app.evaluate(({ powerMonitor }) => {
    // The computer doesn't really sleep. Both events are only announced, which makes the app open
    // its streams anew.
    powerMonitor.emit("suspend");
    powerMonitor.emit("resume");
  });
  await expect(page.getByRole("link", { name: "Start my own" })).toBeVisible();
  await invite(maker, ben);
  // A locator is resolved at each use, so `join` finds the button that the new invitation brings.
  await join.click();

  await test.step("and lands in a studio of their own when they are removed while the bot still asks", async () => {
    const name = page.getByLabel("Hi, I’m Zumo. What should I call you?");
    await expect(name).toBeVisible();
    const { id: userId } = maker.cloud.cloud.state.people.find(({ email }) => email === ben)!;
    // Removed after the question has appeared and before it is answered, so all the answers below
    // come from someone who is no longer a member.
    await organizations.removeMember({ organizationId, userId });
    await name.fill("Ben");
    await page.keyboard.press("Enter");
    await page.getByRole("button", { name: "Films" }).click();
    await page.getByRole("button", { name: "Done" }).click();
    await page.getByRole("button", { name: "I’m only looking around" }).click();
    await expect(sidebar(page)).toBeVisible();
  });
});

test("a link into another organization asks before it switches", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  const { page } = zumo;
  await page.getByRole("button", { name: /^Tidewater Studio/ }).click();
  await expect(sidebar(page)).toBeVisible();

  // Another link than the next: two of the same, one right after the other, are a double click.
  await openFromOutside(zumo, `zumo://w/${harborPress.id}/settings/account`);
  const open = () => openFromOutside(zumo, `zumo://w/${harborPress.id}/tasks`);
  const question = page.getByRole("dialog", { name: "Open in Harbor Press?" });
  await question.getByRole("button", { name: "Cancel" }).click();
  // Cancelling leaves the person where they were.
  await expect(page).toHaveURL(/\/$/);

  await test.step("and a second link, pressed while it still does, opens in its own", async () => {
    // Holds the call that switches, so the first link is still under way when the second arrives.
    // Without this the switch could be over too soon to test.
    zumo.cloud.setFaults({ "WorkspaceService/SelectWorkspace": { held: true } });
    await open();
    await question.getByRole("button", { name: "Open" }).click();
    await openFromOutside(zumo, `zumo://w/${tidewater.id}/settings/account`);
    // The second link waits in the page's address while the switch is held.
    await expect(page).toHaveURL(/link=.*settings.*account/);
    // Lets the held call go on. The page must end at the second link's settings, not at the first
    // link's tasks.
    zumo.cloud.setFaults({});
    await expect(page).toHaveURL(/\/settings\/account$/);
  });

  await open();
  await question.getByRole("button", { name: "Open" }).click();
  // A link to tasks ends on the sessions page.
  await expect(page).toHaveURL(/\/sessions$/);
  // Two changed characters keep the id's form but make it one that the person can't open.
  await openFromOutside(zumo, `zumo://w/${harborPress.id.replace("c3", "d4")}`);
  await expect(page.getByRole("heading", { name: "This link isn’t available" })).toBeVisible();
});

test("who is removed from the open organization is told, and chooses the next one themselves", async () => {
  const zumo = await launch({ signedInAs: maya.email });
  const { page, cloud } = zumo;
  await page.getByRole("button", { name: /^Harbor Press/ }).click();
  await expect(sidebar(page)).toBeVisible();
  // Someone else in that organization does the removing, so the open app has no part in it.
  const admin = await signIn(cloud.origin, "ines@harborpress.example");
  await clientOf(OrganizationService, cloud.origin, admin).removeMember({
    organizationId: harborPress.organizationId,
    userId: maya.id,
  });
  // The app starts again with an organization that it can no longer enter.
  await zumo.reload();
  await expect(page.getByText("No longer a member")).toBeVisible();
  await expect(page.getByText("You were removed, or it was deleted.")).toBeVisible();
  await page.getByRole("button", { name: /^Tidewater Studio/ }).click();
  await expect(sidebar(page)).toBeVisible();
});

test("without an organization, a link that names none isn’t available", async () => {
  const zumo = await launch({ signedInAs: "tomas@tidewater.example" });
  const { page, cloud } = zumo;
  await expect(sidebar(page)).toBeVisible();
  const [studio] = cloud.cloud.state.organizations;
  // Changes the record itself instead of calling the API. Only admins stay, so the signed-in
  // person loses their membership, and the reload makes the app read that.
  studio!.members = studio!.members.filter(({ role }) => role === "admin");
  await zumo.reload();
  await expect(page.getByRole("link", { name: "Your account" })).toBeVisible();
  await openFromOutside(zumo, "zumo://");
  await expect(page.getByRole("heading", { name: "This link isn’t available" })).toBeVisible();
});

test("a person is where they went, and out of what they left, when the answers get lost", async () => {
  const { page, relay } = await openChat({ relayed: true });
  const lost = "Can’t reach Zumo. Check your connection.";
  // More than the app repeats by itself.
  relay!.break("WorkspaceService/SelectWorkspace", "answer lost", 4);
  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Switch organization…" }).click();
  await page.getByRole("button", { name: /^Harbor Press/ }).click();
  // The service did switch although its answers were lost, so the app has to end up in the new
  // organization.
  await expect(page.getByRole("link", { name: "Quill", exact: true })).toBeVisible();

  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await page.getByRole("link", { name: "Members" }).click();
  await page.getByRole("button", { name: "Leave organization" }).click();
  // Set after the earlier steps, so that the switch and the removal each have their own faults.
  relay!.break("OrganizationService/RemoveMember", "answer lost", 4);
  // Sought inside the dialog, as the button that opened it has the same name.
  const leave = page.getByRole("dialog").getByRole("button", { name: "Leave organization" });
  await leave.click();
  await expect(page.getByRole("dialog")).toContainText(lost);
  // The first press already ended the membership, and only its answer was lost. Pressing again
  // asks for a removal that has happened, and must still end as having left.
  await leave.click();
  await expect(page.getByText("You left Harbor Press")).toBeVisible();
});

test("a link that comes before the sign-in opens after it", async () => {
  const zumo = await launch();
  // Makes sure the app is up and signed out before the link comes.
  await expect(zumo.page.getByLabel("Email address")).toBeVisible();
  await openFromOutside(zumo, `zumo://w/${tidewater.id}/tasks`);
  // The link is kept in the session's storage. Signing in before it is there could lose it.
  await zumo.page.waitForFunction(() => "zumo.link" in sessionStorage);
  await signInByCode(zumo, "jonas@tidewater.example");
  await expect(zumo.page).toHaveURL(/\/sessions$/);
});

function sidebar(page: Page): Locator {
  return page.getByRole("complementary", { name: "Zumo navigation" });
}

/**
 * Invites into the first organization listed for the token's owner, who must have at least one.
 * The link is read from the last mail in the outbox, so no other mail may be sent in between. The
 * origin is left off, so that the result can be opened from any app's page.
 */
async function invite({ cloud, token }: Pick<Launched, "cloud" | "token">, email: string): Promise<string> {
  const organizations = clientOf(OrganizationService, cloud.origin, token);
  const [own] = (await organizations.listOrganizations({})).organizations;
  await organizations.inviteMember({ organizationId: own!.id, email, role: OrganizationRole.MEMBER });
  const mails = (await (await fetch(`${cloud.origin}/dev/outbox`)).json()) as { readonly link?: string }[];
  const { pathname, search } = new URL(mails.at(-1)!.link!);
  return pathname + search;
}

import { expect } from "@playwright/test";
import {
  OrganizationRole,
  OrganizationService,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { samplePeople, sampleWorkspaces } from "~/packages/samples/studio.ts";
import { clientOf, signIn } from "~/stand-ins/cloud/testing/client.ts";
import { launch, test, wholeBrowser } from "./launch.ts";
import { field, openChat, say } from "./open-chat.ts";
import { press } from "./press.ts";
import { openStudio } from "./studio.ts";

test("an admin invites a person and renames the organization", async () => {
  const { page, cloud } = await launch({ signedInAs: "maya@tidewater.example" });
  await page.getByRole("button", { name: /^Tidewater Studio/ }).click();
  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await expect(page.getByRole("heading", { name: "Account", exact: true })).toBeVisible();

  const settings = page.getByRole("navigation", { name: "Settings navigation" });
  await settings.getByRole("link", { name: "Members" }).click();
  await page.getByRole("button", { name: "Invite people" }).click();
  const dialog = page.getByRole("dialog", { name: "Invite to Tidewater Studio" });
  await dialog.getByLabel("Email address").fill("noor@example.com");
  await dialog.getByRole("button", { name: "Send invitation" }).click();
  await expect(dialog).toBeHidden();
  await expect(page.getByRole("button", { name: "Cancel invitation for noor@example.com" })).toBeVisible();
  // The mail is looked at after the invitation has shown up on the page; before that, the last
  // mail could be an older one or none at all.
  const mail = cloud.cloud.state.mails.at(-1);
  expect(mail).toMatchObject({ to: "noor@example.com", link: expect.stringContaining("/invite?code=") });
  // Its row goes, and the keys go on from what it stood in.
  await press(page.getByRole("button", { name: "Cancel invitation for noor@example.com" }), "Enter");
  await expect(page.getByText("Invitation to noor@example.com canceled").first()).toBeAttached();
  await expect(page.getByRole("heading", { name: "Members", exact: true })).toBeFocused();

  await settings.getByRole("link", { name: "Organization" }).click();
  const name = page.getByRole("textbox", { name: "Name" });
  await name.fill("Tidewater Pictures");
  await press(name, "Enter");
  // The new name in this text shows that the save has come back, so the state can be read without
  // polling. The slug has to keep its old value through the renaming.
  await expect(page.getByText("internet access for Tidewater Pictures.")).toBeVisible();
  expect(cloud.cloud.state.organizations[0]).toMatchObject({ name: "Tidewater Pictures", slug: "tidewater" });
});

test("who runs out of credits buys some in the chat, and may think better of it", async () => {
  const zumo = await openChat({ environment: wholeBrowser });
  const { page, log, cloud, opened } = zumo;
  await say(page, "We are out of credits");
  const stopped = log.getByRole("alert", { name: "Your organization is out of credits." });
  await stopped.getByRole("button", { name: "Buy credits" }).click();
  const pay = page.getByRole("button", { name: "Continue to payment" });
  await expect(
    page.getByRole("group", { name: "Credits" }).getByRole("button", { pressed: true }),
  ).toBeFocused();
  await expect(page.getByText("Saving on each credit")).toBeHidden();
  await page.getByRole("button", { name: "55,000", exact: true }).click();
  await expect(page.getByText("Saving on each credit")).toBeVisible();
  const said = page.getByRole("dialog").getByRole("status");
  await expect(said).toContainText("55,000");
  await expect(pay).toHaveAccessibleDescription(/Price before tax/);

  // The service holds its answer while the person cancels, and lets it go afterwards. An answer
  // that comes this late mustn't open a payment page any more.
  cloud.setFaults({ "BillingService/CreateTopUp": { held: true } });
  await pay.click();
  await page.getByRole("dialog").getByRole("button", { name: "Cancel" }).click();
  await expect(pay).toBeHidden();
  cloud.setFaults({});
  // Nothing happening can't be waited for, so a second is given in which a payment page could
  // still have opened.
  await page.waitForTimeout(1000);
  expect(await opened()).toEqual([]);

  await stopped.getByRole("button", { name: "Buy credits" }).click();
  await pay.click();
  await expect(page.getByText("Waiting for your payment")).toBeVisible();
  await expect.poll(opened).toHaveLength(1);
  const [checkout] = await opened();
  await fetch(checkout!, { method: "POST" });
  // Digits and commas, then any one character, so "Added 55,000 credits" also matches with a
  // no-break space. The anchors allow no other words around it.
  const told = /^Added [\d,]+.credits$/;
  await expect(page.getByRole("heading", { name: told })).toBeVisible();
  await expect(said).toHaveText(told);
  await page.getByRole("button", { name: "Done" }).click();

  // Whoever closes the dialog and pays all the same is told, and has no reason to pay again.
  await stopped.getByRole("button", { name: "Buy credits" }).click();
  await pay.click();
  // The addresses opened so far add up over the test, so the second payment is at index 1 and the
  // third at index 2.
  await expect.poll(opened).toHaveLength(2);
  await page.getByRole("dialog").getByRole("button", { name: "Cancel" }).click();
  await fetch((await opened())[1]!, { method: "POST" });
  await expect(page.getByText(told)).toBeVisible();

  // So is whoever quits meanwhile.
  await stopped.getByRole("button", { name: "Buy credits" }).click();
  await pay.click();
  await expect.poll(opened).toHaveLength(3);
  const third = (await opened())[2]!;
  await expect(page.getByText("Waiting for your payment")).toBeVisible();
  await zumo.restart();
  await fetch(third, { method: "POST" });
  // The restart brings a new page: from here on it has to be zumo.page, as the page taken at the
  // top belongs to the app that was quit.
  await openStudio(zumo.page);
  await expect(zumo.page.getByText(told)).toBeVisible();
});

test("a bigger plan is chosen once, though the answer gets lost", async () => {
  const { page, relay, cloud } = await openChat({ relayed: true });
  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await page.getByRole("link", { name: "Billing" }).click();
  await page.getByRole("button", { name: "Change plan" }).click();
  // The service carries the change out, and just its answer is lost. The app has to come to the
  // invoice all the same, and the single call counted at the end shows that it didn't ask for the
  // plan twice.
  relay!.break("BillingService/ChangePlan", "answer lost");
  await page.getByRole("dialog").getByRole("button", { name: "Upgrade" }).click();
  const invoice = page.getByRole("dialog").getByRole("link", { name: "Confirm payment" });
  await fetch((await invoice.getAttribute("href"))!, { method: "POST" });
  await expect(page.getByRole("heading", { name: /^You’re on Max/ })).toBeVisible();
  expect(cloud.callsOf("BillingService/ChangePlan")).toBe(1);
});

test("a role that was changed counts, though the answer gets lost", async () => {
  const { page, relay } = await openChat({ relayed: true });
  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await page.getByRole("link", { name: "Members" }).click();
  const roleFor = (name: string) => page.getByRole("combobox", { name: `Role for ${name}` });
  const choose = async (name: string, role: string) => {
    await roleFor(name).click();
    await page.getByRole("option", { name: role }).click();
  };
  // More than the app repeats by itself.
  relay!.break("OrganizationService/UpdateMember", "answer lost", 4);
  await choose("Priya Raman", "Admin");
  // After so many lost answers the app gives up and says so, yet the role shown is the new one,
  // because the service did make the change.
  await expect(page.getByRole("alert")).toBeVisible();
  await expect(roleFor("Priya Raman")).toHaveText("Admin");

  relay!.break("OrganizationService/UpdateMember", "answer lost");
  await choose("Maya Okafor", "Member");
  // A member is offered no roles to choose, so the boxes go for the person who just gave up being
  // an admin. The name below shows that the list is still there and not just empty.
  await expect(page.getByRole("combobox")).toHaveCount(0);
  await expect(page.getByText("Maya Okafor (you)")).toBeVisible();
  await expect(page.getByRole("alert")).toHaveCount(0);
});

test("an admin learns from a refusal who has gone, and that they are no admin any more", async () => {
  const { page, cloud, token } = await openChat();
  const [maya, jonas, priya] = samplePeople;
  const { organizationId } = sampleWorkspaces[0];
  const promote = { organizationId, userId: jonas.id, role: OrganizationRole.ADMIN };
  // The second person becomes an admin through the first one's token, since they have to remove
  // and demote people later on.
  await clientOf(OrganizationService, cloud.origin, token).updateMember(promote);
  const other = clientOf(OrganizationService, cloud.origin, await signIn(cloud.origin, jonas.email));
  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await page.getByRole("link", { name: "Members" }).click();
  // Tries to remove somebody, expects the dialog to give the reason and cancels it, which leaves
  // the page ready for the next call. It needs the page to still offer the button, so the row
  // mustn't have gone before.
  const refuse = async (name: string, reason: string) => {
    await page.getByRole("button", { name: `Remove ${name}` }).click();
    const dialog = page.getByRole("dialog");
    await dialog.getByRole("button", { name: "Remove member" }).click();
    await expect(dialog.getByRole("alert")).toContainText(reason);
    await dialog.getByRole("button", { name: "Cancel" }).click();
  };
  // The list has to be loaded with this person in it before the other admin removes them; loaded
  // later, it would have no button to press.
  await expect(page.getByRole("button", { name: "Remove Priya Raman" })).toBeVisible();
  await other.removeMember({ organizationId, userId: priya.id });
  await refuse("Priya Raman", "This person is no longer in the organization.");
  await expect(page.getByText("Priya Raman")).toHaveCount(0);

  await other.updateMember({ organizationId, userId: maya.id, role: OrganizationRole.MEMBER });
  await refuse("Tomás Ferreira", "admin");
  await expect(page.getByText("Tomás Ferreira", { exact: true })).toBeVisible();
  // The ^ belongs to the first half alone: this finds names that start with Remove, or that
  // contain Invite people anywhere. Both have to go once the page knows of the lost role.
  await expect(page.getByRole("button", { name: /^Remove|Invite people/ })).toHaveCount(0);
});

test("a refusal is told where people look, and covers nothing that they need", async () => {
  const { page, cloud } = await openChat();
  const refused = { code: "failed_precondition", message: "Not right now." };
  cloud.setFaults({ "AuthService/SignOut": refused, "OrganizationService/UpdateMember": refused });
  await page.setViewportSize({ width: 700, height: 420 });
  await page.evaluate(() => void (location.href = "/settings/organization/people"));
  await page.getByRole("combobox", { name: "Role for Tomás Ferreira" }).click();
  await page.getByRole("option", { name: "Admin" }).click();
  await expect(page.getByText("The role didn’t change").first()).toBeInViewport();

  await page.goBack();
  await expect(field(page)).toBeFocused();
  await page.keyboard.type("Hello");
  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Sign out" }).click();
  await expect(page.getByText("You weren’t signed out").first()).toBeInViewport();
  // A trial click checks that the button is visible, enabled and not covered, but doesn't press
  // it. A notice lying over it would make this fail.
  await page.getByRole("button", { name: "Send message" }).click({ trial: true });
  await page.getByRole("button", { name: "Account menu" }).click({ trial: true });
});

test("a look that can't be saved says why and stays chosen, and a name that isn’t saved is told of elsewhere", async () => {
  const { page, cloud } = await openChat();
  const method = "WorkspaceService/UpdateWorkspaceAgent";
  await page.getByRole("link", { name: "Zumo", exact: true }).hover();
  await page.getByRole("button", { name: "About Zumo" }).click();
  // The new name is still on its way while the color is picked. When the answer comes, it must not
  // reset that choice.
  cloud.setFaults({ [method]: { held: true } });
  await page.getByRole("textbox", { name: "Name" }).fill("Pip");
  await page.getByRole("button", { name: "Edit look" }).click();
  const color = page.getByRole("group", { name: "Paint your bot" }).getByRole("button").nth(4);
  await color.click();
  cloud.setFaults({});
  await expect(page.getByRole("button", { name: "Pip" })).toBeVisible();
  await expect(color).toHaveAttribute("aria-pressed", "true");

  cloud.setFaults({ [method]: { code: "unavailable" } });
  const save = page.getByRole("button", { name: "Save" });
  await save.click();
  await expect(page.getByRole("alert")).toBeInViewport();
  await expect(color).toHaveAttribute("aria-pressed", "true");
  cloud.setFaults({});
  await save.click();
  await expect(page.getByRole("textbox", { name: "Name" })).toHaveValue("Pip");
  expect(cloud.cloud.state.workspaces[0]).toMatchObject({ agentName: "Pip", agentAvatar: "custom" });

  cloud.setFaults({ [method]: { held: true } });
  await page.getByRole("textbox", { name: "Name" }).fill("Juno");
  await page.keyboard.press("Enter");
  await page.keyboard.press("Escape");
  await expect(page.getByRole("textbox", { name: "Name" })).toBeHidden();
  // The held call is made to fail only once the editor is hidden, so the failure has no field left
  // to stand beside and must be told elsewhere on the page.
  cloud.setFaults({ [method]: { code: "unavailable" } });
  await expect(page.getByText("Your bot didn’t change").first()).toBeVisible();
});

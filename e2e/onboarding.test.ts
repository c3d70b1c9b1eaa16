import { expect, type Page } from "@playwright/test";
import { UserService } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { clientOf } from "~/stand-ins/cloud/testing/client.ts";
import { launch, test } from "./launch.ts";
import { signInByCode } from "./sign-in.ts";

test("a new person unboxes, names and paints their bot, talks with it, and lands in a workspace that knows them", async () => {
  const zumo = await launch();
  const { page, cloud, opened } = zumo;
  await signInByCode(zumo, "noor@brightwater.example");
  await page.getByRole("button", { name: "Unbox your bot" }).click();
  // Nothing has been typed as a name yet, so the way on must still be closed.
  await expect(page.getByRole("button", { name: "Continue" })).toBeDisabled();
  await page.getByRole("button", { name: "Customize" }).click();
  // Both choices come back at the end: the colour in the workspace's record, and the manner as the
  // text on the Personality page.
  await page.getByRole("button", { name: "Lagoon" }).click();
  await page.getByRole("button", { name: "Brisk" }).click();
  await page.getByRole("button", { name: "Done" }).click();
  await page.getByLabel("Bot name").fill("Pip");
  await page.keyboard.press("Enter");

  await write(page, "Hi, I’m Pip. What should I call you?", "Noor");
  await page.getByRole("button", { name: "Films" }).click();
  // A chosen answer and a typed one add up: "Films" and "puppets" return in the greeting as "films
  // and puppets".
  await page.getByRole("button", { name: "Something else…" }).click();
  await write(page, "What do you make most?", "puppets");
  await write(page, "And what is your studio called?", "Brightwater");

  await page.getByRole("button", { name: "Something new" }).click();
  // The list mixes a semicolon with a space and names one address twice in different case. Its
  // three entries must become two, both in lower case.
  await page
    .getByLabel("Emails to invite")
    .fill("Ada@brightwater.example; ada@brightwater.example ben@brightwater.example");
  await page.getByRole("button", { name: "Invite", exact: true }).click();
  await expect(page.getByText("Invite ada@brightwater.example, ben@brightwater.example")).toBeVisible();

  // What was chosen and answered outlasts a reload, and the open question is asked again.
  await expect(page.getByRole("button", { name: /^Pro/ })).toBeVisible();
  await zumo.reload();
  await page.getByRole("button", { name: /^Pro/ }).click();

  await expect(page.getByText("Hello Noor, Pip here. You make films and puppets")).toBeVisible();
  await page.getByRole("button", { name: "About Pip" }).click();
  await page.getByRole("link", { name: "Personality" }).click();
  await expect(page.getByText("Short answers, quick decisions, no small talk.")).toBeVisible();
  // The list must hold exactly one address, so a checkout that opened twice would fail here.
  await expect.poll(opened).toEqual([expect.stringContaining("/checkout/")]);
  await test.step("and finds the plan that they paid for in the browser when they come back", async () => {
    await page.getByRole("button", { name: "Account menu" }).click();
    await page.getByRole("menuitem", { name: "Settings" }).click();
    await page.getByRole("link", { name: "Billing" }).click();
    // The checkout has been opened but not paid, so the old plan still stands.
    await expect(page.getByText("Free", { exact: true })).toBeVisible();
    // A POST to the checkout's address takes the place of paying in the browser.
    await fetch((await opened())[0]!, { method: "POST" });
    // No browser really took the focus, so leaving and coming back are dispatched by hand. The new
    // plan has to appear without a reload.
    await page.evaluate(() => ["blur", "focus"].forEach((type) => dispatchEvent(new Event(type))));
    await expect(page.getByText("Pro", { exact: true })).toBeVisible();
  });
  const { organizations, invitations, workspaces } = cloud.cloud.state;
  expect(organizations.at(-1)!.name).toBe("Brightwater");
  // Sorted first, so the order in which the invitations were stored doesn't matter.
  expect(invitations.map(({ email }) => email).toSorted()).toEqual([
    "ada@brightwater.example",
    "ben@brightwater.example",
  ]);
  expect(workspaces.at(-1)).toMatchObject({ agentName: "Pip", agentAvatar: "custom", agentColor: "#7cc5c8" });
});

test("whoever set up their bot on another device meanwhile is let in", async () => {
  const { page, cloud, token } = await launch({ signedInAs: "noor@brightwater.example" });
  await page.getByRole("button", { name: "Unbox your bot" }).click();
  await page.getByLabel("Bot name").fill("Pip");
  await page.keyboard.press("Enter");
  const question = "Hi, I’m Pip. What should I call you?";
  // The question must be on screen before the other device finishes, or the test wouldn't catch
  // the person in the middle of the interview.
  await expect(page.getByLabel(question)).toBeVisible();
  await clientOf(UserService, cloud.origin, token).completeOnboarding({ agentName: "Juno" });
  await write(page, question, "Noor");
  // The name given on the other device wins over the one typed in this window.
  await expect(page.getByRole("link", { name: "Juno", exact: true })).toBeVisible();
});

test("a new person connects their Mac on the way in", async () => {
  test.skip(process.platform === "darwin", "a person's own Mac must not be enrolled by a test");
  const { page, cloud } = await launch({ signedInAs: "noor@brightwater.example", thisMac: true });
  await page.getByRole("button", { name: "Unbox your bot" }).waitFor();
  // Goes straight to the interview, past unboxing and naming. `void` keeps the assigned address
  // from being handed back as the result.
  await page.evaluate(() => void (location.href = "/onboarding?step=interview"));
  const skip = page.getByRole("button", { name: "Skip", exact: true });
  // Each question is awaited before Skip is pressed, because the button has the same name on all
  // of them and a quick second press could land on the same question. Parts of the questions are
  // enough, as the text is matched inside longer ones.
  for (const question of ["should I call you", "do you make most", "studio called", "should we make first"]) {
    await expect(page.getByText(question)).toBeVisible();
    await skip.click();
  }
  await page.getByRole("button", { name: /^Set up this Mac/ }).click();
  await page.getByRole("button", { name: "Open System Settings…" }).click();
  await page.getByRole("button", { name: "Install" }).click();
  await expect(page.getByRole("checkbox", { name: "Claude Code" })).toBeChecked();
  await page.getByRole("button", { name: "Continue" }).click();
  await page.getByRole("button", { name: "Enroll this Mac" }).click();
  await expect(page.getByRole("button", { name: "Use cloud computers" })).toBeHidden();
  // Either label will do, while the anchors keep out longer names that merely contain one of them.
  await page.getByRole("button", { name: /^(?:Continue|Done)$/ }).click();
  await expect(page.getByLabel("Emails to invite")).toBeVisible();
  // Whoever goes on doesn't wait for the Mac.
  await expect
    .poll(() => cloud.cloud.state.computers.at(-1))
    .toMatchObject({ workspaceId: cloud.cloud.state.workspaces.at(-1)!.id, isRemoved: false });
});

/**
 * Finds the field by its question, so filling waits until that question is asked. Enter goes to
 * whatever has the focus, which `fill` has just given to the field.
 */
async function write(page: Page, question: string, answer: string): Promise<void> {
  await page.getByLabel(question).fill(answer);
  await page.keyboard.press("Enter");
}

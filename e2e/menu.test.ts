/*
 * Drives the native application menu and checks what its commands do in the window. The first test
 * reads the menu out of Electron's main process; the other two choose commands and look for the
 * dialogs, alerts and outside addresses that follow. They cover a window that is open, one that
 * has to be opened for the command, and a page where nobody is signed in. Each dialog is closed
 * and seen to be gone before the next command, so that a leftover can't pass for a new one.
 */
import { expect } from "@playwright/test";
import { patienceMs } from "~/tests/patience.ts";
import { chooseInMenu } from "./choose-in-menu.ts";
import { launch, test } from "./launch.ts";
import { signInByCode } from "./sign-in.ts";
import { openStudio } from "./studio.ts";

test("every menu and its items stand where people look for them", async () => {
  const { app } = await launch();
  // The callback runs in the main process and can return only plain data, so the menu is reduced
  // to labels. Hidden items are left out, and a separator, which has no label, becomes "-".
  const menus = await app.evaluate((electron) =>
    Object.fromEntries(
      electron.Menu.getApplicationMenu()!.items.map(({ label, submenu }) => [
        label,
        submenu!.items.filter(({ visible }) => visible).map((item) => item.label || "-"),
      ]),
    ),
  );
  // Further menus may stand beside these four, but each list must match in full: one more item
  // under Help, or two in another order, fails.
  expect(menus).toMatchObject({
    Zumo: [
      "About Zumo",
      "Check for Updates…",
      "-",
      "Services",
      "-",
      "Hide",
      "Hide Others",
      "Show All",
      "-",
      "Quit",
    ],
    View: ["Toggle Developer Tools", "-", "Actual Size", "Zoom In", "Zoom Out", "-", "Toggle Full Screen"],
    Window: ["Minimize", "Zoom", "-", "Close Tab", "Close", "-", "Bring All to Front"],
    Help: ["Keyboard Shortcuts", "Help Center", "-", "Send Feedback…"],
  });
});

test("the menu's commands do their work in the page, and open the window for it", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  const { app, page, opened } = zumo;
  await openStudio(page);
  // The dialog's name often differs from the command's: "About Zumo" opens one called "Zumo".
  for (const [command, dialog] of [
    ["About Zumo", "Zumo"],
    ["Keyboard Shortcuts", "Keyboard shortcuts"],
    ["Send Feedback…", "Send Feedback"],
  ] as const) {
    await chooseInMenu(zumo, command);
    await expect(page.getByRole("dialog", { name: dialog })).toBeVisible();
    await page.keyboard.press("Escape");
    await expect(page.getByRole("dialog")).toHaveCount(0);
  }
  await chooseInMenu(zumo, "Check for Updates…");
  await expect(page.getByRole("alert")).toHaveText("This build doesn’t update itself");
  await chooseInMenu(zumo, "Help Center");
  // The page is opened outside the app, so the test takes the recorded address and fetches it
  // itself to see that it leads to the docs.
  await expect.poll(opened).toHaveLength(1);
  const [helpCenter = ""] = await opened();
  expect(await (await fetch(helpCenter)).text()).toContain("<title>Introduction | Zumo Docs</title>");

  // A page that wanted to leave, and was kept, still takes commands.
  await page.evaluate(() => void (location.href = "https://elsewhere.invalid"));
  // The attempt to leave has become a second address opened outside, while the page stayed where
  // it was.
  await expect.poll(opened).toHaveLength(2);
  await chooseInMenu(zumo, "About Zumo");
  await expect(page.getByRole("dialog", { name: "Zumo" })).toBeVisible();

  await page.keyboard.press("Escape");

  await page.getByRole("button", { name: "Finder", exact: true }).click();
  const finder = page.getByRole("region", { name: "Finder" });
  await expect(finder).toBeVisible();
  await chooseInMenu(zumo, "Close Tab");
  await expect(finder).toBeHidden();
  // Closes the last window, then chooses a command that has to bring up a new one, and gives back
  // that window's page.
  const inNewWindow = async (command: string) => {
    await chooseInMenu(zumo, "Close");
    // The count must reach zero first, or the command could still land in the window that is
    // closing.
    await expect.poll(() => app.windows().length).toBe(0);
    // The wait begins before the command is chosen, because a window that opened in between would
    // be missed.
    const next = app.waitForEvent("window", { timeout: patienceMs });
    await chooseInMenu(zumo, command);
    return next;
  };
  const about = await inNewWindow("About Zumo");
  await expect(about.getByRole("dialog", { name: "Zumo" })).toContainText("Version 1.0.0");
  const shortcuts = await inNewWindow("Keyboard Shortcuts");
  // The command was given before the studio had loaded, and its dialog must still be there
  // afterwards.
  await openStudio(shortcuts);
  await expect(shortcuts.getByRole("dialog", { name: "Keyboard shortcuts" })).toBeVisible();
});

// Follows two commands through signing in and out. The shortcuts asked for at the sign-in page are
// dropped, while a feedback draft outlives the sign-in and is emptied by signing out.
test("no shortcuts wait for whoever signs in, but the feedback does that they wrote before", async () => {
  const zumo = await launch();
  const { page } = zumo;
  await expect(page.getByRole("textbox", { name: "Email" })).toBeVisible();
  const feedback = page.getByRole("textbox", { name: "Feedback" });
  await chooseInMenu(zumo, "Send Feedback…");
  await feedback.fill("The kiln is cold");
  await page.getByRole("button", { name: "Send Feedback" }).click();
  // Sending is refused while signed out, but the text stays for later.
  await expect(page.getByRole("alert")).toHaveText("Sign in to go on.");
  await page.keyboard.press("Escape");
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await chooseInMenu(zumo, "Keyboard Shortcuts");
  await signInByCode(zumo, "maya@tidewater.example");
  await openStudio(page);
  // Checked only once the studio is open, where a request that had been kept would show itself.
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await chooseInMenu(zumo, "Keyboard Shortcuts");
  await expect(page.getByRole("dialog", { name: "Keyboard shortcuts" })).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await chooseInMenu(zumo, "Send Feedback…");
  await expect(feedback).toHaveValue("The kiln is cold");
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Sign out" }).click();
  await expect(page.getByRole("textbox", { name: "Email" })).toBeVisible();
  await chooseInMenu(zumo, "Send Feedback…");
  // The next person at this Mac must not find the words of the one before.
  await expect(feedback).toHaveValue("");
});

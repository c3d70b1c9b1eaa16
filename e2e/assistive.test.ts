/*
 * Takes one session through a question, a file's notes, the Finder's menu and the settings pages,
 * and has axe-core look for serious faults on the way. A screen is waited for before it is judged,
 * because axe sees only what is in the page at that moment.
 */
import { join } from "node:path";
import { expect, type Page } from "@playwright/test";
import axe from "axe-core";
import { test } from "./launch.ts";
import { openChat, say } from "./open-chat.ts";
import { openFinder } from "./open-files.ts";

const text = join(import.meta.dirname, "../packages/samples/files/voice-over.docx");

test("nothing on the app's main screens is closed to assistive technology", async () => {
  const { page } = await openChat();
  await say(page, "Ask me something with sketches");
  await expect(page.getByRole("button", { name: "Skip this question" })).toBeEnabled();
  expect(await faults(page)).toEqual([]);

  // Listens before the click that opens the chooser; awaiting it here would block that click.
  const picker = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "Attach files" }).click();
  await (await picker).setFiles(text);
  await page.getByRole("button", { name: "Add notes to voice-over.docx" }).click();
  await expect(page.getByRole("dialog").getByText("0:21")).toBeAttached();
  expect(await faults(page)).toEqual([]);
  await page.keyboard.press("Escape");

  const { item } = await openFinder(page);
  await item("Zumo").dblclick();
  await item("MEMORY.md").click({ button: "right" });
  await expect(page.getByRole("menu")).toBeVisible();
  expect(await faults(page)).toEqual([]);
  await page.keyboard.press("Escape");

  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  const links = page.getByRole("navigation", { name: "Settings navigation" }).getByRole("link");
  // allTextContents doesn't wait, so without this the list could be empty and the loop would pass
  // with nothing checked.
  await expect(links.first()).toBeVisible();
  for (const name of await links.allTextContents()) {
    await links.filter({ hasText: name }).first().click();
    await expect(page.getByRole("heading", { level: 1 })).toBeVisible();
    expect(await faults(page), name).toEqual([]);
  }
});

/** The gallery's own test judges colours, and a name may say more than one sees. */
const rules = {
  "color-contrast": { enabled: false },
  "label-content-name-mismatch": { enabled: false },
};

/**
 * Axe is put into the page on each call, and the rules go in as an argument because the function
 * runs in the browser and can't see this module.
 */
async function faults(page: Page): Promise<readonly string[]> {
  await page.evaluate(axe.source);
  const { violations } = await page.evaluate(
    (options) => (window as unknown as { readonly axe: typeof axe }).axe.run(options),
    { rules },
  );
  // A rule broken by two elements gives two strings, so a failed comparison names each element.
  return violations
    .filter(({ impact }) => impact === "critical" || impact === "serious")
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}

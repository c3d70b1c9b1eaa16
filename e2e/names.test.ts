/*
 * Puts awkward file names through the ways a file is reached: a double-click in the Finder, a
 * mention in a message, and a link from outside. The names differ by accent form, case, URL and
 * Markdown characters, writing direction and joined emoji. All are uploaded to one folder first,
 * so names that were wrongly merged would show each other's text.
 */
import { expect } from "@playwright/test";
import { test } from "./launch.ts";
import { field, openChat } from "./open-chat.ts";
import { openFinder, ownFiles } from "./open-files.ts";
import { openFromOutside } from "./open-from-outside.ts";

/** As people give them; those with accents come as a Mac hands them over. */
const names = [
  "Café menu.txt".normalize("NFD"),
  "cafe menu.txt",
  "Cafe menu.txt",
  "100% #1?&=.txt",
  `[a](b) "c" \\d.txt`,
  "מנה.txt",
  "-__proto__ 👩‍👩‍👧.txt",
];

test("a file opens by whatever name it has, from the Finder, a message and a link", async () => {
  const zumo = await openChat();
  const { page, log } = zumo;
  const { finder, item, upload } = await openFinder(page);
  await item("Zumo").dblclick();
  await expect(item("Moodboard")).toBeVisible();
  // Each file's text carries its index, which tells "cafe menu.txt" (Dish 1) from "Cafe menu.txt"
  // (Dish 2).
  await upload(Object.fromEntries(names.map((name, index) => [name, `Dish ${index}`])));

  for (const [index, name] of names.entries()) {
    // The first name went up in decomposed form and is looked for here in composed form.
    await item(name.normalize("NFC")).dblclick();
    await expect(finder.getByText(`Dish ${index}`)).toBeVisible();
    await finder.getByRole("tab", { name: "Finder" }).click();
  }

  // The same name in its other form is the same file, and is found without its accent.
  const name = "Café menu.txt".normalize("NFC");
  await upload({ [name]: "Soup" });
  await field(page).focus();
  await page.keyboard.type("Look at @cafe");
  await page.getByRole("option", { name }).click();
  await page.keyboard.press("Enter");
  await log.getByRole("button", { name: `Open ${name}` }).click();
  await expect(finder.getByText("Soup")).toBeVisible();

  // Encoding keeps characters such as "é" and the space whole within the link's path. Such a link
  // selects the file in the Finder.
  await openFromOutside(zumo, `zmfs://${ownFiles(zumo).id}/${encodeURIComponent(name)}`);
  await expect(item(name)).toHaveAttribute("aria-pressed", "true");
});

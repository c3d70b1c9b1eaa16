/*
 * Walks through three kinds of document beside an open chat: a PDF in a quick look, a slide deck
 * in a tab, and a text document that is locked with a password. Most steps are done by keyboard,
 * so they depend on where the focus lies after the step before. The deck's hidden slide gets a
 * helper of its own, since it's passed over only in full screen.
 */
import { expect, type Locator } from "@playwright/test";
import { test } from "./launch.ts";
import { openChat } from "./open-chat.ts";
import { openFinder } from "./open-files.ts";

test("documents are read, searched and presented beside the chat", async () => {
  const { page } = await openChat();
  const { finder, item } = await openFinder(page);
  await item("Zumo").dblclick();
  await item("Kiln & Co").dblclick();

  await item("Shooting book.pdf").click();
  // Space opens a quick look at the selected file; a double click, as used for the deck, opens it
  // in a tab.
  await page.keyboard.press("Space");
  const peek = page.getByRole("dialog", { name: "Shooting book.pdf" });
  await expect(peek.getByText("Page 1 of 43")).toBeVisible();
  await page.keyboard.press("End");
  await expect(peek.getByText("Page 43 of 43")).toBeVisible();
  const outline = peek.getByRole("button", { name: "Outline" });
  await outline.click();
  await page.getByRole("menuitem", { name: "The glaze" }).click();
  await expect(peek.getByText("Page 19 of 43")).toBeVisible();
  // The closed menu gives the keys back a moment later.
  await expect(outline).toBeFocused();
  await page.keyboard.press("Meta+F");
  // The word occurs once, on page 17. Ending the search keeps that page instead of returning to
  // page 19, where the outline had led.
  await page.keyboard.type("neighbour");
  await expect(peek.getByText("1 of 1", { exact: true })).toBeVisible();
  // The first Escape ends the search, the second the look.
  await page.keyboard.press("Escape");
  await expect(peek.getByText("Page 17 of 43")).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(peek).toHaveCount(0);

  await item("Pitch.pptx").dblclick();
  const deck = finder.getByRole("group", { name: "Pitch.pptx" });
  await deck.getByRole("button", { name: "Speaker notes" }).click();
  await expect(deck.getByRole("region", { name: "Speaker notes" })).toContainText("Open with the table.");
  // The notes have to change along with the slide.
  await page.keyboard.press("ArrowRight");
  await expect(deck.getByRole("region", { name: "Speaker notes" })).toContainText("Say it slowly");
  await presentPastHidden(deck);

  await finder.getByRole("tab", { name: "Finder" }).click();
  await item("Papers").dblclick();
  await item("Location contract.docx").dblclick();
  await expect(finder.getByRole("alert")).toContainText("This file needs a password.");
});

/** Slide 6 isn't meant for those who watch. */
async function presentPastHidden(deck: Locator): Promise<void> {
  const page = deck.page();
  // Starting at slide 5, a single step forward has to land on 7. The hidden slide still counts in
  // the "of 12".
  await deck.getByRole("button", { name: "Slide 5: The first six seconds" }).click();
  await deck.getByRole("button", { name: "Present" }).click();
  // Only then does it pass over hidden slides.
  await expect.poll(() => page.evaluate(() => document.fullscreenElement !== null)).toBe(true);
  await page.keyboard.press("ArrowRight");
  await expect(deck.getByRole("group", { name: "Slide 7 of 12: Colours" })).toBeVisible();
  // After this key the focus has to be back on the button that began the presentation.
  await page.keyboard.press("p");
  await expect(deck.getByRole("button", { name: "Present" })).toBeFocused();
}

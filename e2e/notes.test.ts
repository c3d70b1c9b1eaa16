/*
 * Leaves notes on attached files, by mouse and by keyboard, then sends them and reads in the chat
 * what the agent understood. The answers name the place of each note, such as a side, a page, a
 * cell or a time, so they show that the mark arrived along with the words. The helpers at the end
 * share the work: noteOn opens and closes a file's dialog, drag makes a mark, and write fills the
 * note box that the mark has opened. A message is sent only after the dialogs are closed.
 */
import { join } from "node:path";
import { expect, type Locator, type Page } from "@playwright/test";
import { test } from "./launch.ts";
import { openChat, say } from "./open-chat.ts";
import { press } from "./press.ts";

/**
 * Taken from this file's own folder, so the tests can be started from any directory.
 */
const samples = join(import.meta.dirname, "../packages/samples/files");

test("a picture, a document, a PDF, a sheet and a video are noted, and the agent reads every note", async () => {
  const zumo = await openChat();
  const { page } = zumo;
  // Begun before the click and awaited after it, or the chooser could open with nobody listening.
  const picker = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "Attach files" }).click();
  const names = ["two-cups.webp", "voice-over.docx", "call-sheet.pdf", "shot-list.xlsx", "first-look.mp4"];
  await (await picker).setFiles(names.map((name) => join(samples, name)));

  await noteOn(page, "two-cups.webp", async (dialog) => {
    const picture = dialog.getByRole("img", { name: "two-cups.webp" });
    // The area spans 60% to 90% of the width, which is why the agent later answers "Right".
    await drag(page, picture, [0.6, 0.3], [0.9, 0.8]);
    await write(page, "Paint this cup blue");
    await expect(dialog.getByRole("button", { name: "Note 1", exact: true })).toBeVisible();
  });
  await noteOn(page, "voice-over.docx", async (dialog) => {
    // Runs along the middle of the line and ends just short of its edge. The agent's quote below
    // has the sentence without its full stop.
    await drag(page, dialog.getByText("And some are made to be filled again."), [0.01, 0.5], [0.985, 0.5]);
    await write(page, "Say this first");
  });
  await noteOn(page, "call-sheet.pdf", async (dialog) => {
    // Its words are there for whoever doesn't see them, and take no press from the marks.
    await drag(page, dialog.getByText("07:00 Priya, with bread."), [0.1, 0.5], [0.9, 0.5]);
    await write(page, "Bring more bread");
  });
  await noteOn(page, "shot-list.xlsx", async (dialog) => {
    // A cell needs no drag, just a click. This one comes back as "Shots, D4".
    await dialog.getByRole("gridcell", { name: "85 mm" }).click();
    await write(page, "Take a longer lens");
  });
  await noteOn(page, "first-look.mp4", async (dialog) => {
    const lane = dialog.getByRole("group", { name: /^Video\. Drag/ });
    const nextFrame = dialog.getByRole("button", { name: "Next frame" });
    // The button is enabled only once the video can be stepped through.
    await expect(nextFrame).toBeEnabled();
    await nextFrame.click();
    await expect(dialog.getByRole("status").filter({ hasText: "0:00.03" })).toBeAttached();
    // Marks a stretch of time, not an area. Half the lane is 3.0 s here, so the clip lasts about 6
    // s and three quarters is about 4.5 s, which fits the 0:03.0–0:04.x expected below.
    await drag(page, lane, [0.5, 0.5], [0.75, 0.5]);
    await write(page, "Slower here");
    // The same gesture on the video itself marks an area of the frame now shown.
    await drag(page, dialog.locator("video"), [0.2, 0.2], [0.5, 0.5]);
    await write(page, "No shadow on this frame");
    // With no note box open, this key starts a note at the current moment, and the typing goes
    // straight into it.
    await page.keyboard.press("n");
    await page.keyboard.type("The name comes in now");
    // It must not send the message that is being written.
    await page.keyboard.press("Enter");
    // The area on the frame and the note made by key each count as a moment; the stretch from the
    // lane doesn't.
    await expect(dialog.getByRole("listitem").filter({ hasText: "Moment" })).toHaveCount(2);
    // Notes that are still being written are kept, too.
    await zumo.reload();
  });

  // "Edit" in place of "Add" shows that the notes came through the reload.
  await expect(page.getByRole("button", { name: "Edit notes on first-look.mp4" })).toBeVisible();
  await expect(zumo.log).toBeVisible();
  await say(page, "Please go through these");
  const notesOn = (name: string) => zumo.log.getByRole("list", { name: `Notes on ${name}` });
  await expect(notesOn("two-cups.webp")).toContainText("Paint this cup blue");
  await expect(notesOn("first-look.mp4")).toContainText(/0:03\.0–0:04\.\d/);
  // One answer for each kind of mark, in the terms of its file: a side, a quote, a page, a cell, a
  // range and a moment.
  for (const answer of [
    "Right: Paint this cup blue",
    "“And some are made to be filled again”, page 1: Say this first",
    "page 1: Bring more bread",
    "Shots, D4: Take a longer lens",
    "0:03 to 0:04: Slower here",
    "0:04: The name comes in now",
  ])
    await expect(zumo.log.getByRole("listitem").filter({ hasText: answer })).toBeVisible();
  // A wide picture keeps to the width of its notes, or the marks would lie beside what they mean.
  const picture = (await zumo.log.getByRole("button", { name: "Open two-cups.webp" }).boundingBox())!;
  expect(picture.width).toBeLessThanOrEqual((await notesOn("two-cups.webp").boundingBox())!.width);
});

test("a picture is noted with the keyboard alone", async () => {
  const { page, log } = await openChat();
  const picker = page.waitForEvent("filechooser");
  await press(page.getByRole("button", { name: "Attach files" }), "Enter");
  await (await picker).setFiles(join(samples, "two-cups.webp"));
  await press(page.getByRole("button", { name: "Add notes to two-cups.webp" }), "Enter");
  const dialog = page.getByRole("dialog", { name: "Notes on two-cups.webp" });
  const pin = dialog.getByRole("button", { name: "Pin a note on the picture" });
  // Tab would pass over the pin before it can take focus, so this waits until it can.
  await expect(pin).toHaveAttribute("tabindex", "0");
  await page.keyboard.press("Tab");
  await expect(pin).toBeFocused();
  await page.keyboard.press("Enter");
  await expect(page.getByRole("textbox", { name: "Note", exact: true })).toBeFocused();
  // From its middle to its left third.
  for (let step = 0; step < 9; step++) await page.keyboard.press("ArrowLeft");
  // Nine presses move the pin from 50% to 32%, two points each. The arrows work while the note box
  // has the focus and is still empty, so the pin is placed before anything is typed.
  await expect(
    page.getByRole("status").filter({ hasText: "32% from the left, 50% from the top" }),
  ).toBeAttached();
  await write(page, "Paint this cup blue");
  // Escape comes only after the note is reported as kept.
  await expect(dialog.getByRole("status").filter({ hasText: "1 note kept" })).toBeAttached();
  await page.keyboard.press("Escape");
  await expect(dialog).toHaveCount(0);
  await say(page, "Please go through these");
  await expect(log.getByRole("listitem").filter({ hasText: "Left: Paint this cup blue" })).toBeVisible();
});

test("a paragraph of a text is noted with the keyboard alone", async () => {
  const { page, log } = await openChat();
  // Ninety scenes are far more than the window shows, which the scrolling below needs. The single
  // line break keeps both lines in one paragraph; the empty line ends it.
  const lines = Array.from({ length: 90 }, (_, index) => `Scene ${index + 1}.\nSomebody pours tea.\n\n`);
  const picker = page.waitForEvent("filechooser");
  await press(page.getByRole("button", { name: "Attach files" }), "Enter");
  const text = { name: "Scenes.md", mimeType: "text/markdown", buffer: Buffer.from(lines.join("")) };
  await (await picker).setFiles(text);
  await press(page.getByRole("button", { name: "Add notes to Scenes.md" }), "Enter");
  const dialog = page.getByRole("dialog", { name: "Notes on Scenes.md" });
  const document = dialog.getByRole("document");
  await expect(document).toBeFocused();
  // The dialog may have several status regions. This picks the one that reads out the current
  // paragraph, as every paragraph has these words.
  const status = dialog.getByRole("status").filter({ hasText: "pours tea" });
  // The first press picks the first paragraph and doesn't skip it.
  await page.keyboard.press("ArrowDown");
  await expect(status).toContainText("Scene 1.");
  await page.keyboard.press("ArrowDown");
  await expect(status).toContainText("Scene 2.");
  await page.keyboard.press("Enter");
  await write(page, "Coffee, please");

  // It goes on from there, or from what one has scrolled to.
  await expect(document).toBeFocused();
  await page.keyboard.press("ArrowDown");
  await expect(status).toContainText("Scene 3.");
  await page.keyboard.press("End");
  await expect(dialog.getByText("Scene 90.")).toBeInViewport();
  // End has scrolled away from Scene 3, so the arrow picks a paragraph from what is in view now.
  // Which one depends on the window's height, hence any scene from 50 to 89.
  await page.keyboard.press("ArrowUp");
  await expect(status).toContainText(/Scene [5-8]\d\./);
  await page.keyboard.press("Escape");
  await expect(dialog).toHaveCount(0);
  await say(page, "Please go through these");
  await expect(log.getByRole("list", { name: "Notes on Scenes.md" })).toContainText(
    /Scene 2.*Coffee, please/,
  );
});

/**
 * Opens the notes on one attached file, lets the callback leave them, and returns once the dialog
 * is gone.
 */
async function noteOn(page: Page, name: string, leaveNotes: (dialog: Locator) => Promise<void>) {
  await page.getByRole("button", { name: `Add notes to ${name}`, exact: true }).click();
  const dialog = page.getByRole("dialog", { name: `Notes on ${name}` });
  await leaveNotes(dialog);
  // A callback may have closed the dialog itself, as the reload in the video's does. isVisible
  // answers at once without waiting, so Done is pressed only where there is still a dialog.
  if (await dialog.isVisible()) await dialog.getByRole("button", { name: "Done" }).click();
  await expect(dialog).toHaveCount(0);
}

/**
 * Types with the keyboard and doesn't fill the box, because the mark made before must have put the
 * focus there by itself. Waiting for the numbered note to close keeps the next mark from being
 * made while this one is still open.
 */
async function write(page: Page, text: string) {
  await expect(page.getByRole("textbox", { name: "Note", exact: true })).toBeFocused();
  await page.keyboard.type(text);
  await page.keyboard.press("Enter");
  await expect(page.getByRole("dialog", { name: /^Note \d/ })).toHaveCount(0);
}

/** From one point of an element to another, in fractions of it. */
async function drag(page: Page, on: Locator, from: readonly [number, number], to: readonly [number, number]) {
  // The dialog comes in with a movement.
  await (await on.elementHandle())?.waitForElementState("stable");
  // Measured only after the element has come to rest, since the mouse goes by fixed points in the
  // window. With x at 100 and a width of 400, a fraction of 0.6 lands at 340.
  const { x, y, width, height } = (await on.boundingBox())!;
  await page.mouse.move(x + width * from[0], y + height * from[1]);
  await page.mouse.down();
  // Moves in five steps, so the page sees a drag in progress and not a single jump.
  await page.mouse.move(x + width * to[0], y + height * to[1], { steps: 5 });
  await page.mouse.up();
}

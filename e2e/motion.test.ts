import { expect, type Page } from "@playwright/test";
import { agentPage, isReady } from "./agent-page.ts";
import { test } from "./launch.ts";
import { openChat, say } from "./open-chat.ts";
import { press } from "./press.ts";

/** Presses on the piece, in its own pixels: it is drawn smaller than it is, which its frame doesn't know. */
async function pointAt(page: Page, x: number, y: number): Promise<void> {
  const frame = page.locator('iframe[title^="Launch teaser"]').last();
  // Just after "Edit", the piece may not have heard yet that it is pointed at.
  await expect(async () => {
    const { x: left, y: top, width } = (await frame.boundingBox())!;
    await page.mouse.click(left + (x / 1280) * width, top + (y / 1280) * width);
    await expect(page.getByRole("dialog", { name: "Note" })).toBeVisible({ timeout: 5_000 });
  }).toPass();
}

test("a motion piece is changed by pointing at it, and comes back as a video", async () => {
  const { page, log, cloud, reload } = await openChat();
  await say(page, "Make a motion teaser");
  const piece = page.getByRole("group", { name: "Launch teaser" });
  const picture = agentPage(page, "Launch teaser");
  const edit = piece.getByRole("button", { name: "Edit" });
  await expect(edit).toBeEnabled();
  await page.getByRole("button", { name: "Close Launch teaser", exact: true }).click();
  await page.getByRole("button", { name: "Finder", exact: true }).click();
  for (const name of ["Zumo", "motion", "launch-teaser", "index.html"])
    await page.getByRole("button", { name: `Select ${name}`, exact: true }).dblclick();
  await edit.click();
  await expect(piece).toBeFocused();

  await pointAt(page, 200, 295);
  const note = page.getByRole("textbox", { name: "Note", exact: true });
  await expect(page.getByRole("dialog", { name: "Note" })).toContainText("Slow mornings");
  await note.fill("Say “Quiet mornings”");
  // Whoever turns to something else, or begins anew, finds their words again.
  await piece.getByRole("heading", { name: "Notes" }).click();
  await expect(note).toBeHidden();
  await reload();
  await expect(edit).toBeEnabled();
  await press(piece.getByRole("button", { name: "Show info" }), "Enter");
  await press(piece.getByRole("button", { name: "Hide info" }), "e");
  await expect(piece).toBeFocused();
  await pointAt(page, 200, 295);
  await expect(note).toHaveValue("Say “Quiet mornings”");
  cloud.setFaults({ "FileService/ApplyEdits": { code: "permission_denied", message: "Not today" } });
  await press(note, "Enter");
  await expect(page.getByText("Couldn’t keep the note: Not today").first()).toBeVisible();
  cloud.setFaults({});
  // What couldn't be kept is written again without typing it anew.
  await expect(note).toHaveValue("Say “Quiet mornings”");
  await press(note, "Enter");
  await pointAt(page, 600, 120);
  await note.fill("An impossible bird");
  await press(note, "Enter");
  await press(piece.getByRole("button", { name: "Apply 2 notes" }), "Enter");
  await expect(piece).toBeFocused();
  // A press on the picture while it plays leaves it the keys, too.
  await page.keyboard.press("Space");
  await expect(piece.getByRole("button", { name: "Pause" })).toBeVisible();
  await picture.owner().click({ force: true });
  await page.keyboard.press("Space");
  await expect(piece.getByRole("button", { name: "Play", exact: true })).toBeVisible();
  // On a slow machine it has played on to the next scene.
  await piece.getByRole("slider", { name: "Time" }).press("Home");
  await expect(log).toContainText("Maya asked Zumo to apply 2 notes to Launch teaser");
  // The change counts once it can be seen.
  await expect(piece).toContainText("Now it says “Quiet mornings”");
  await isReady(picture.getByText("Quiet mornings"));
  await expect(piece).toContainText("Not done: I found no way to do that in this piece.");
  // Until then the agent may still lead to its change, away from what was picked.
  await expect(log).toContainText("Your notes are in.");

  await piece.getByRole("button", { name: "Done" }).click();
  await piece.getByRole("button", { name: "Versions, showing v2" }).click();
  await page.getByRole("menuitemradio", { name: /^v1/ }).click();
  await isReady(picture.getByText("Slow mornings"));
  await press(piece.getByRole("button", { name: "Restore" }), "Enter");
  await expect(piece.getByRole("button", { name: "Versions, showing v3" })).toBeVisible();

  await expect(piece).toBeFocused();

  await piece.getByRole("button", { name: "Export as MP4" }).click();
  await press(piece.getByRole("button", { name: "Export v3" }), "Enter");
  await expect(piece).toBeFocused();
  await page.getByRole("button", { name: "Allow" }).click();
  await expect(piece).toContainText("Video of v3 is ready");
  // The picture followed the render to its end, and is back where it was.
  await isReady(picture.getByText("Slow mornings"));
  await press(piece.getByRole("button", { name: "Play", exact: true }).last(), "Enter");
  // Its still lies over it until it plays.
  const video = piece.locator("video").first();
  await expect(piece).toContainText("0:00 / 0:09");
  // Its length is known before it can play.
  const controls = piece.getByRole("toolbar", { name: "Playback" });
  await expect(controls.getByRole("button", { name: "Play" })).toBeEnabled();
  await page.keyboard.press("Space");
  await expect.poll(() => video.evaluate((one: HTMLVideoElement) => one.paused)).toBe(false);
  expect(await video.evaluate((one: HTMLVideoElement) => one.duration)).toBe(9);

  await expect(log.getByRole("region", { name: "Video of v3" })).toContainText("9 s");
  await log.getByRole("button", { name: /Launch teaser v3/ }).click();
  await page.getByRole("button", { name: "Show info" }).click();
  await page.getByRole("button", { name: "Launch teaser v3", exact: true }).last().click();
  await expect(edit).toBeVisible();
});

test("a motion piece stands where its outline was, and in a small window its messages cover no button", async () => {
  const { page, cloud } = await openChat();
  cloud.cloud.heldAt.add("*");
  await say(page, "Make a motion teaser");
  const outline = page.getByRole("status").filter({ hasText: "The piece appears here" }).locator("div");
  await outline.waitFor();
  await expect(page.locator("[data-sliding]")).toHaveCount(0);
  const place = await outline.boundingBox();
  cloud.cloud.heldAt.clear();
  const piece = page.getByRole("group", { name: "Launch teaser" });
  await expect(piece.getByRole("button", { name: "Edit" })).toBeEnabled();
  const picture = await page.locator('iframe[title^="Launch teaser"]').boundingBox();
  for (const side of ["x", "y", "width", "height"] as const)
    expect(picture![side], side).toBeCloseTo(place![side], 0);

  await page.setViewportSize({ width: 700, height: 900 });
  cloud.setFaults({ "SessionService/SendMessage": { code: "permission_denied", message: "Not today" } });
  const ask = piece.getByRole("button", { name: "Export as MP4" });
  await ask.click();
  await press(piece.getByRole("button", { name: "Export v1" }), "Enter");
  await expect(page.getByText("Couldn’t start the render: Not today").first()).toBeVisible();
  await ask.click();
  await piece.getByRole("button", { name: "Export v1" }).click({ trial: true });
  await piece.getByRole("button", { name: "Cancel" }).click();
  await expect(piece.getByRole("button", { name: "Export v1" })).toBeHidden();
});

/*
 * Walks one page through the file viewer in a single test: picture, video, sound, a file that
 * can't be decoded, and last a sound opened from the chat. The steps share one Finder, so each
 * begins in the folder and tab that the step before left open, and their order matters. Playback
 * is judged by the media element's own clock or the slider's text, both polled because they change
 * with time.
 */
import { expect } from "@playwright/test";
import { hasPlayed } from "./has-played.ts";
import { test } from "./launch.ts";
import { openChat, say } from "./open-chat.ts";
import { openFinder } from "./open-files.ts";

test("a picture is zoomed and moved, a video and a sound are played, and a broken one says so", async () => {
  const { page } = await openChat();
  await say(page, "Write a jingle");
  const { finder, item } = await openFinder(page);
  await item("Zumo").dblclick();
  await item("Kiln & Co").dblclick();
  await item("Stills").dblclick();
  await item("Two cups.webp").click();
  await page.keyboard.press("Space");
  const look = page.getByRole("dialog", { name: "Two cups.webp" });
  await expect(look.getByRole("img", { name: "Two cups.webp" })).toBeVisible();
  await page.keyboard.press("0");
  await expect(look.getByRole("button", { name: "Zoom 100%, fit" })).toBeVisible();
  await page.keyboard.press("+");
  // Two steps lead from 100% to 200%. The drag below needs a zoomed picture, since one that fits
  // leaves nothing to scroll.
  await page.keyboard.press("+");
  await expect(look.getByRole("button", { name: "Zoom 200%, fit" })).toBeVisible();
  const stage = look.getByRole("application", { name: "Two cups.webp" });
  const left = () => stage.evaluate((one) => one.querySelector(".picture-pan")!.scrollLeft);
  const { x, y, width, height } = (await stage.boundingBox())!;
  const before = await left();
  await page.mouse.move(x + width / 2, y + height / 2);
  await page.mouse.down();
  // Pulling 100 pixels to the left shows more of the right side, so scrollLeft grows. The check
  // asks for just over 50, which leaves room for a drag that takes hold late.
  await page.mouse.move(x + width / 2 - 100, y + height / 2, { steps: 5 });
  await page.mouse.up();
  await expect.poll(left).toBeGreaterThan(before + 50);
  await page.keyboard.press("Space");
  await expect(look).toHaveCount(0);

  await finder
    .getByRole("navigation", { name: "Folder path" })
    .getByRole("button", { name: "Kiln & Co" })
    .click();
  await item("Film").dblclick();
  await item("First look.mp4").dblclick();
  const video = finder.locator("video");
  // Nothing has pressed Play here: the double-click alone must set the clock going.
  await expect.poll(() => video.evaluate((one: HTMLVideoElement) => one.currentTime)).toBeGreaterThan(0.5);
  // What has been opened has the keys.
  await expect(finder.getByRole("application", { name: "First look.mp4" })).toBeFocused();
  await page.keyboard.press("Space");
  await expect.poll(() => video.evaluate((one: HTMLVideoElement) => one.paused)).toBe(true);

  await finder.getByRole("tab", { name: "Finder" }).click();
  await item("Morning theme.ogg").dblclick();
  await finder.getByRole("button", { name: "Play" }).click();
  // Accepts any second but the first: "0:03 of 0:16" matches, "0:00 of 0:16" doesn't.
  await expect(finder.getByRole("slider", { name: "Time" })).toHaveAttribute(
    "aria-valuetext",
    /^0:(?!00).. of 0:16$/,
  );

  await finder.getByRole("tab", { name: "Finder" }).click();
  // A DataTransfer can't be sent from the test into the page, so it is made there and held by a
  // handle. Both events below then carry the same object.
  const dropped = await page.evaluateHandle(() => {
    const data = new DataTransfer();
    // Its name and type say PNG but its bytes are plain text, so it is taken for a picture and
    // fails only when it is decoded.
    data.items.add(new File(["not a picture"], "Broken.png", { type: "image/png" }));
    return data;
  });
  for (const type of ["dragover", "drop"])
    await item("Morning theme.ogg").dispatchEvent(type, { dataTransfer: dropped });
  await item("Broken.png").dblclick();
  await expect(finder.getByRole("alert")).toContainText("This image can't be shown here.");

  // A sound that is opened from the chat starts by itself.
  await page.getByRole("button", { name: "Open Eight notes" }).click();
  await hasPlayed(finder.getByRole("application", { name: "Eight notes" }));
});

/*
 * Checks the markup of fact lines and of split file names as exact strings, without a page.
 */
import { expect, test } from "vitest";
import { factSpans, splitName } from "./facts.ts";

// The missing fact is dropped before places are counted, so the size stands second and "12 s"
// last.
test("facts know their place in the line, and numbers keep their units", () => {
  expect(factSpans(["Reel", undefined, "1080×1920", "MP4", "12 s"])).toBe(
    '<span data-p="0">Reel</span><span data-p="3">1080×1920</span><span data-p="2">MP4</span><span data-p="1">12\u00a0s</span>',
  );
  expect(factSpans({ kind: "video", duration: 0, price: 0.002, state: "Draft" })).toBe(
    '<span data-p="0">Video</span><span data-p="1">0\u00a0s</span><span data-p="1">2\u00a0credits</span><span data-p="0">Draft</span>',
  );
});

// With an extension, the end keeps six characters before the dot: ".mp4" gives 4 + 6 = 10,
// "-final.mp4".
test.each([
  ["README", "README", ""],
  [".gitignore-for-the-film", ".gitignore-for-", "the-film"],
  ["holiday-campaign-final.mp4", "holiday-campaign", "-final.mp4"],
  ["launch-teaser-storyboard.png", "launch-teaser-stor", "yboard.png"],
  ["cups <& bowls> together.txt", "cups &lt;&amp; bowls&gt; to", "gether.txt"],
])("splits %s so that its end stays readable", (name, start, end) => {
  expect(splitName(name)).toBe(`<span>${start}</span><span>${end}</span>`);
});

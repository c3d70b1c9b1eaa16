import { expect, test } from "vitest";
import { guideLines, viewerGuides } from "./viewer-guides.ts";

const { Composition, "Aspect ratio": shapes, Social } = viewerGuides;

test.each([
  [Composition.thirds, 3, [0.333, 0.667], [0.333, 0.667]],
  [shapes["9:16"], 16 / 9, [0.342, 0.658], []],
  [shapes["9:16"], 9 / 16, [], []],
  [shapes["16:9"], 1, [], [0.219, 0.781]],
  [Social.reels, 9 / 16, [0.06, 0.94], [0.14, 0.65]],
])("the lines of %o over a picture of %d", (guide, aspect, x, y) => {
  const rounded = (lines: readonly number[]) => lines.map((line) => Math.round(line * 1000) / 1000);
  const lines = guideLines(guide, aspect);
  expect([rounded(lines.x), rounded(lines.y)]).toEqual([x, y]);
});

/*
 * Checks the timeline's pixel arithmetic against worked numbers: scale and ruler steps, the
 * packing of sounds into rows, and the place of the hover label.
 */
import { expect, test } from "vitest";
import { hoverLabelLeft, packRows, pixelsPerSecond, rulerLabel, rulerSteps } from "./geometry.ts";

test.each([
  ["a whole piece", 650, 1, 10, 60, 1, 0.5, "0:05"],
  ["a part of it", 650, 8, 10, 515, 0.25, 0.1, "0:05.0"],
  ["single frames", 1000, 8, 2, 3975, 1 / 30, 1 / 30, "5:00f"],
] as const)("the ruler of %s", (_, viewport, zoom, duration, scale, label, tick, text) => {
  expect(pixelsPerSecond(viewport, zoom, duration)).toBe(scale);
  expect(rulerSteps(scale)).toEqual({ label, tick });
  expect(rulerLabel(5, label)).toBe(text);
});

// At 100 pixels a second the first three rows end at 500, 300 and 400. The fourth sound starts at
// 200, finds none free and joins the row that ends first.
test("sounds at the same time go under each other, and the fourth goes where there is room first", () => {
  const span = (from: number, to: number) => ({ from, to });
  expect(packRows([span(0, 5), span(1, 3), span(1, 4), span(2, 6), span(7, 8)], 100)).toEqual([
    0, 1, 2, 1, 0,
  ]);
  // However short it is, a sound is drawn wide enough to be pressed.
  expect(packRows([span(0, 0.01), span(0.1, 0.2)], 100)).toEqual([0, 1]);
});

// With the playhead at 300, a label must end by 292 or begin at 332 or later.
test.each([
  ["right of the pointer", 100, 300, 106],
  ["left of it at the end of the view", 480, 300, 434],
  ["left of it before the playhead", 250, 300, 204],
  ["nowhere on the playhead", 300, 300, undefined],
  ["right of it again past the playhead", 330, 300, 336],
  ["nowhere at the edge and by the playhead at once", 470, 440, undefined],
])("the time under the pointer is told %s", (_, at, playhead, left) => {
  expect(hoverLabelLeft({ at, width: 40, from: 0, to: 500, playhead })).toBe(left);
});

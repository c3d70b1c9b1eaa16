import { expect, test } from "vitest";
import { fitZoom, largestZoom, nextZoom, smallestZoom, type ZoomRoom, zoomPercent } from "./zoom-range.ts";

const room = { roomWidth: 800, roomHeight: 600, density: 1 };
const small: ZoomRoom = { ...room, width: 100, height: 100, density: 2 };
const large: ZoomRoom = { ...room, width: 4000, height: 3000 };
const narrow: ZoomRoom = { ...room, width: 4000, height: 30_000 };

test.each([
  ["small, on a dense display", small, [200, 5, 800]],
  ["large", large, [20, 5, 800]],
  ["so long that it fits only below every step", narrow, [2, 2, 800]],
])("a picture that is %s", (_name, picture, [fit, smallest, largest]) => {
  expect(zoomPercent(picture, fitZoom(picture))).toBe(fit);
  expect(zoomPercent(picture, smallestZoom(picture))).toBe(smallest);
  expect(zoomPercent(picture, largestZoom(picture))).toBe(largest);
});

test.each([
  [1, [25, 33, 50, 67, 100, 150, 200, 300, 400, 600, 800]],
  [-1, [10, 5]],
] as const)("steps from fit in direction %i, to the end", (direction, expected) => {
  const shown: number[] = [];
  for (let zoom: number | undefined = fitZoom(large); (zoom = nextZoom(large, zoom, direction));)
    shown.push(zoomPercent(large, zoom));
  expect(shown).toEqual(expected);
});

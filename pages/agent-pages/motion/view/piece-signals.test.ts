/*
 * Checks that the parsers copy the known fields out of a well-formed message and answer undefined
 * for a wrong one, and that places are kept for tracked elements only.
 */
import { expect, test } from "vitest";
import type { Rect } from "../data/notes-document.ts";
import { parseElement, parseInside, parseLoading, parseReady, withPlace } from "./piece-signals.ts";

const scene = { seg: "a", title: "A", start: 0, end: 4 };
const ready = { duration: 4, width: 1280, height: 720, chapters: [scene] };
const element = { id: "line", name: "Slow mornings", seg: "a", kind: "text" };

test.each([
  ["all that is needed", ready, true],
  ["no length", { ...ready, duration: 0 }, false],
  ["an endless length", { ...ready, duration: Infinity }, false],
  ["no scenes", { ...ready, chapters: [] }, false],
  ["one scene that ends before it begins", { ...ready, chapters: [scene, { ...scene, start: 5 }] }, false],
  ["a picture without width", { ...ready, width: 0 }, false],
  ["nothing", null, false],
])("a piece that tells %s", (_, told, isTaken) => {
  expect(parseReady(told) !== undefined).toBe(isTaken);
});

test("whatever a piece says beside the point is left out, and a wrong part makes all of it wrong", () => {
  expect(parseElement({ ...element, onclick: "x", rect: { x: 1, y: 2, w: 3, h: 4, z: 5 } })).toEqual({
    ...element,
    rect: { x: 1, y: 2, w: 3, h: 4 },
  });
  expect(parseElement({ ...element, rect: { x: "1", y: 2, w: 3, h: 4 } })).toBeUndefined();
  expect(parseElement({ ...element, id: "" })).toBeUndefined();
  // With 2 of 3 files done, at most 1 can have failed, so 2 is refused.
  expect(parseLoading({ done: 2, total: 3, failed: 2 })).toBeUndefined();
  // Unfit ids are dropped before the cut to 40, so the empty one takes no place from the 50 that
  // follow.
  const ids = ["", "x".repeat(129), ...Array.from({ length: 50 }, (_, index) => `id-${index}`)];
  expect(parseInside({ rect: { x: 0, y: 0, w: 9, h: 9 }, ids })?.ids).toHaveLength(40);
});

test("of all elements that a piece tells of, only those that are tracked are kept", () => {
  const rect = { x: 1, y: 2, w: 3, h: 4 };
  const told = Array.from({ length: 5000 }, (_, index) => ({ id: `id-${index}`, rect }));
  // Feeds one message after the other into the map, as they would come in over time.
  const known = told.reduce<ReadonlyMap<string, Rect>>(
    (all, one) => withPlace(all, ["id-7", "id-9"], one),
    new Map(),
  );
  expect([...known]).toEqual([
    ["id-7", rect],
    ["id-9", rect],
  ]);
  // `toBe` asks for the very same map, not an equal one: a rect that can't be read must not lead
  // to a copy.
  expect(withPlace(known, ["id-7"], { id: "id-7", rect: "none" })).toBe(known);
});

/*
 * Pins the index arithmetic of dragging rows, where the shown rows can be fewer than the keys
 * kept, and the English endings of the spoken positions.
 */
import { expect, test } from "vitest";
import { dropPosition, movedKeys, ordinalText } from "./key-order.ts";

test.each([
  ["the last to the top", 2, 0, ["c", "a", "hidden", "b"]],
  ["the first to the end", 0, 2, ["hidden", "b", "c", "a"]],
  ["one down, past a key that isn't shown", 0, 1, ["hidden", "b", "a", "c"]],
  ["one up, past a key that isn't shown", 1, 0, ["b", "a", "hidden", "c"]],
  ["nowhere", 1, 1, undefined],
  ["past the end", 2, 3, undefined],
])("moves %s", (_, from, to, order) => {
  // From 0 to 2 takes "a" out, finds "c" at 2 in what is left and, going down, inserts after it at
  // 3.
  expect(movedKeys(["a", "hidden", "b", "c"], ["a", "b", "c"], from, to)).toEqual(order);
});

test.each([
  ["itself", 1, 1, false, 1],
  ["the upper half of the next row", 1, 2, false, 1],
  ["the lower half of the row before", 1, 0, true, 1],
  ["the lower half of the next row", 1, 2, true, 2],
  ["the top", 2, 0, false, 0],
])("a row dropped on %s", (_, from, over, isAfter, position) => {
  expect(dropPosition(from, over, isAfter)).toBe(position);
});

test("ordinals", () => {
  expect([1, 2, 3, 4, 11, 12, 13, 21, 22, 23].map(ordinalText).join(" ")).toBe(
    "1st 2nd 3rd 4th 11th 12th 13th 21st 22nd 23rd",
  );
});

/*
 * Gives `revise` worded notes on the first piece, with and without a drawing pointed at, and
 * checks that the piece changes along with the result.
 */
import { expect, test } from "vitest";
import { revise } from "./revise.ts";
import { firstTeaser } from "./teaser.ts";

/**
 * The first two scenes end at 3.2 and 6.6 seconds, so 7 falls in the third, "name".
 */
const note = { id: "1", kind: "point", t: 7 };

test.each([
  ["Make the sun larger", undefined, "Made the sun larger"],
  ["Smaller, please", { id: "name-0", seg: "name" }, "Made the kiln smaller"],
  ["Larger words", undefined, "Made the words larger"],
])("“%s” changes what it speaks of", (text, el, result) => {
  const revised = revise(firstTeaser, { ...note, text, ...(el && { el }) });
  expect(revised).toMatchObject({ result });
  expect(revised).not.toEqual({ teaser: firstTeaser, result });
});

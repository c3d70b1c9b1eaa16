/*
 * Checks that locatePassages finds quoted words again after the text around them has changed, and
 * that it sorts found and lost notes. Anchors are made from the original pages and then looked up
 * in folded texts.
 */
import { expect, test } from "vitest";
import { foldText } from "~/pages/viewers/find/normalised-text.ts";
import { makeQuoteAnchor } from "~/pages/viewers/find/quote-anchor.ts";
import { locatePassages } from "./locate-passages.ts";
import type { NoteDraft } from "./note-draft.ts";

const before = ["Two cups on a table. The light is low.", "The sage cup comes in from the left."];

/**
 * Pages count from 1 here, the array from 0. The words must stand on that page, and their first
 * occurrence is the one anchored.
 */
function noteOn(words: string, page: number): NoteDraft {
  const text = before[page - 1]!;
  const passage = makeQuoteAnchor(text, text.indexOf(words), text.indexOf(words) + words.length);
  if (!passage || passage === "long") throw new Error("This makes no anchor.");
  return { id: words, text: "", page, passage };
}

/**
 * Out of text order on purpose, so that the sorting shows.
 */
const notes = [noteOn("sage cup", 2), noteOn("light is low", 1), noteOn("Two cups", 1)];
const seen = (...args: Parameters<typeof locatePassages>) =>
  locatePassages(...args).map(
    ({ annotation: { id }, found }) => `${id}: ${found ? found.index + 1 : "lost"}`,
  );

test("notes stand in the order of the text, also after it has changed", () => {
  expect(seen(notes, before.map(foldText), new Map())).toEqual([
    "Two cups: 1",
    "light is low: 1",
    "sage cup: 2",
  ]);
  // The new page moves the others on by one. The lost note falls back on its old page, index 0,
  // and so comes first.
  const after = ["A new first page.", before[0]!.replace("Two cups", "Three bowls"), before[1]!];
  expect(seen(notes, after.map(foldText), new Map())).toEqual([
    "Two cups: lost",
    "light is low: 2",
    "sage cup: 3",
  ]);
});

test("a page is enough for its own notes while the others are still read", () => {
  // Keys count from 0, so this is the second page. Both notes of the first page get start -1, and
  // the stable sort leaves them in list order.
  const known = new Map([[1, foldText(before[1]!)]]);
  expect(seen(notes, undefined, known)).toEqual(["light is low: lost", "Two cups: lost", "sage cup: 2"]);
});

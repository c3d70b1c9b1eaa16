/*
 * Checks how a passage becomes an anchor and how that anchor finds its place again in changed
 * pages. Brackets in a sample string mark the passage; the helpers turn them into offsets, fold
 * the pages and cut the result out of the unfolded page, so that expectations are readable words
 * and not positions.
 */
import { describe, expect, test } from "vitest";
import { foldText } from "./normalised-text.ts";
import { findQuote, isQuoteAmbiguous, makeQuoteAnchor, type QuoteAnchor } from "./quote-anchor.ts";

/** The anchor of the words between the brackets. */
function anchorOf(marked: string): QuoteAnchor {
  const start = marked.indexOf("[");
  // The closing bracket moves back by one when the opening one is removed: in "One [table] here"
  // they stand at 4 and 10, and the word then runs from 4 to 9.
  const anchor = makeQuoteAnchor(marked.replace(/[[\]]/g, ""), start, marked.indexOf("]") - 1);
  if (typeof anchor !== "object") throw new Error("These words make no anchor.");
  return anchor;
}

function foundIn(pages: readonly string[], anchor: QuoteAnchor, hint?: number) {
  const place = findQuote(pages.map(foldText), anchor, hint);
  return place && [place.index, pages[place.index]!.slice(place.start, place.end)];
}

describe("an anchor", () => {
  test("keeps the words, which of them they were, and what stood around", () => {
    // Folded, the text is "Acup,acupandacup." with the word at 1, 6 and 13; the selection begins
    // at 6, so it is the second.
    expect(anchorOf("A cup,  a [cup] \n and a cup.")).toEqual({
      quote: "cup",
      occurrence: 2,
      prefix: "A cup, a ",
      suffix: " and a cup.",
    });
    expect(anchorOf("One [ long \n  table ] here").quote).toBe("long table");
    expect(anchorOf("One [table] here").occurrence).toBe(0);
  });

  test("needs words, but not too many", () => {
    expect(makeQuoteAnchor("a … — b", 1, 6)).toBeUndefined();
    // The limit counts code points, not units: 3000 units here are 2000 characters, just allowed.
    expect(makeQuoteAnchor("😀a".repeat(1000), 0, 3000)).toMatchObject({ quote: "😀a".repeat(1000) });
    expect(makeQuoteAnchor("a".repeat(2001), 0, 2001)).toBe("long");
  });
});

describe("in a newer version", () => {
  // Context outranks the hint: in the first row page 1 wins with 9 matching characters around the
  // word, though the hint is page 0.
  test.each([
    ["the text around decides", ["red cup here", "blue cup there"], "blue [cup] there", 0, [1, "cup"]],
    ["then the nearer page", ["cup", "-", "cup", "cup"], "[cup]", 3, [3, "cup"]],
    ["other quotes and spaces are the same", ["it’s  a\ncup"], "[it's a cup]", 0, [0, "it’s  a\ncup"]],
    ["what is gone isn't found", ["a bowl"], "[cup]", 0, undefined],
  ])("%s", (_, pages, marked, hint, expected) => {
    expect(foundIn(pages, anchorOf(marked), hint)).toEqual(expected);
  });

  test("a long passage is found by its ends when a word inside has changed", () => {
    const passage = (word: string) =>
      `Nobody remembers a cup, people remember the ${word} they held it, and that is all there is to say.`;
    // Folded, the passage has 80 characters, so the last 32 may begin 32 to 88 after its start.
    // With "long evening" they begin at 52; with 200 letters at 241, which is too far.
    const anchor = anchorOf(`Before. [${passage("morning")}] After.`);
    expect(foundIn(["", `Before. ${passage("long evening")} After.`], anchor)).toEqual([
      1,
      passage("long evening"),
    ]);
    expect(foundIn([passage("x".repeat(200))], anchor)).toBeUndefined();
  });

  test("several equal places are ambiguous, unless the anchor tells which", () => {
    const twice = ["cup cup", "-"].map(foldText);
    const second = { quote: "cup", occurrence: 2, prefix: "", suffix: "" };
    expect(isQuoteAmbiguous(twice, second, 0)).toBe(false);
    // The occurrence counts only on the hinted page. Page 1 doesn't hold the word, so both places
    // on page 0 remain equal.
    expect(isQuoteAmbiguous(twice, second, 1)).toBe(true);
    // Before the second word stands "cup", which gives it a context of 3 against 0.
    expect(isQuoteAmbiguous(twice, { ...second, prefix: "cup" }, 1)).toBe(false);
    expect(isQuoteAmbiguous(["-"].map(foldText), second, 0)).toBe(false);
  });
});

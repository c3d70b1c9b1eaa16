import { type FoldedText, foldedRangeToText, foldText, type TextMatch } from "./normalised-text.ts";

/** Every place of the query, whatever its case; a match begins after the end of the one before. */
export function findTextMatches(pages: readonly FoldedText[], query: string): readonly TextMatch[] {
  const wanted = lowerCase(foldText(query).folded);
  if (wanted === "") return [];
  return pages.flatMap((page, index) => {
    const text = lowerCaseOf(page);
    const matches: TextMatch[] = [];
    for (let start = text.indexOf(wanted); start >= 0; start = text.indexOf(wanted, start + wanted.length))
      matches.push({ index, ...foldedRangeToText(page, start, start + wanted.length) });
    return matches;
  });
}

/** A long document is searched anew with each letter that somebody types. */
const lowerCased = new WeakMap<FoldedText, string>();

function lowerCaseOf(page: FoldedText): string {
  let text = lowerCased.get(page);
  if (text === undefined) lowerCased.set(page, (text = lowerCase(page.folded)));
  return text;
}

/** Leaves the few letters whose small form is longer: places in the text must stay where they are. */
function lowerCase(text: string): string {
  return text.replace(/\p{Lu}/gu, (letter) => {
    const small = letter.toLowerCase();
    return small.length === letter.length ? small : letter;
  });
}

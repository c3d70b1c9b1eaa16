import { type FoldedText, foldText } from "./normalised-text.ts";

/** The words of a passage with a little of what stands around them. */
export interface Quote {
  readonly quote: string;
  readonly prefix: string;
  readonly suffix: string;
}

/** Where a quote may stand; the places are those of the folded text. */
export interface QuoteCandidate {
  /** Which of the texts. */
  readonly index: number;
  readonly start: number;
  readonly end: number;
  /** How much of what stood around the quote still does. */
  readonly context: number;
  /** Which of the same words in its text it is, from 1 on; 0 when the words have changed. */
  readonly repeat: number;
}

type Span = Pick<QuoteCandidate, "start" | "end">;

const edgeLength = 32;

/** Finds the words of a quote; long ones also when only their first and last words are left as they were. */
export function matchQuote(pages: readonly FoldedText[], anchor: Quote): readonly QuoteCandidate[] {
  const [quote, prefix, suffix] = [anchor.quote, anchor.prefix, anchor.suffix].map(
    (part) => foldText(part).folded,
  ) as [string, string, string];
  if (quote === "") return [];
  const candidatesOf = (find: (text: string) => readonly Span[], isExact: boolean) =>
    pages.flatMap(({ folded }, index) =>
      find(folded).map((span, at) => ({
        index,
        ...span,
        context: contextOf(folded, span, prefix, suffix),
        repeat: isExact ? at + 1 : 0,
      })),
    );
  const exact = candidatesOf(
    (text) => placesOf(text, quote).map((start) => ({ start, end: start + quote.length })),
    true,
  );
  if (exact.length > 0 || quote.length < 2 * edgeLength) return exact;
  const changed = candidatesOf((text) => edgesOf(text, quote), false);
  return changed.length === 1 ? changed : changed.filter(({ context }) => context > 0);
}

/** Every place of the words, overlapping ones too. */
function placesOf(text: string, words: string): readonly number[] {
  const places: number[] = [];
  for (let at = text.indexOf(words); at >= 0; at = text.indexOf(words, at + 1)) places.push(at);
  return places;
}

/** Spans of about the quote's length that begin and end as it does. */
function edgesOf(text: string, quote: string): readonly Span[] {
  const { length } = quote;
  const tails = placesOf(text, quote.slice(-edgeLength));
  return placesOf(text, quote.slice(0, edgeLength)).flatMap((start) => {
    const first = start + Math.max(edgeLength, Math.ceil(length / 2) - edgeLength);
    const last = start + Math.floor(1.5 * length) - edgeLength;
    const within = tails.filter((tail) => first <= tail && tail <= last);
    const difference = (tail: number) => Math.abs(tail + edgeLength - start - length);
    const farthest = within.at(-1);
    if (farthest === undefined) return [];
    const best = within.reduce(
      (nearest, tail) => (difference(tail) < difference(nearest) ? tail : nearest),
      farthest,
    );
    return [{ start, end: best + edgeLength }];
  });
}

function contextOf(text: string, { start, end }: Span, prefix: string, suffix: string): number {
  let before = 0;
  while (before < Math.min(start, prefix.length) && text[start - 1 - before] === prefix.at(-1 - before))
    before += 1;
  let after = 0;
  while (after < suffix.length && text[end + after] === suffix[after]) after += 1;
  return before + after;
}

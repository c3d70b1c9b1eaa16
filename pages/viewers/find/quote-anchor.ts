import { matchQuote, type Quote, type QuoteCandidate } from "./match-quote.ts";
import { type FoldedText, foldedRangeToText, foldText, type TextMatch } from "./normalised-text.ts";

/** Remembers a passage by its words, so that it is found again when the text around it has changed. */
export interface QuoteAnchor extends Quote {
  /** Which of the same words on its page it was, from 1 on; 0 when they stood there once. */
  readonly occurrence: number;
}

const longQuoteLength = 2000;
const contextLength = 64;
/** White space may take up much of what stands around a passage. */
const contextReach = 512;

/** The anchor of a selection: nothing when it holds no words, "long" when it holds too many. */
export function makeQuoteAnchor(text: string, start: number, end: number): QuoteAnchor | "long" | undefined {
  const quote = collapse(text.slice(start, end)).trim();
  if (!/[\p{L}\p{N}]/u.test(quote)) return undefined;
  if (Array.from(quote).length > longQuoteLength) return "long";
  const before = Array.from(collapse(text.slice(Math.max(0, start - contextReach), start)));
  const after = Array.from(collapse(text.slice(end, end + contextReach)));
  return {
    quote,
    occurrence: occurrenceOf(foldText(text), quote, start),
    prefix: before.slice(-contextLength).join("").trimStart(),
    suffix: after.slice(0, contextLength).join("").trimEnd(),
  };
}

/** The best place of an anchor; of equal ones, that nearest to the page it was made on. */
export function findQuote(
  pages: readonly FoldedText[],
  anchor: QuoteAnchor,
  hintPage = 0,
): TextMatch | undefined {
  const rank = ({ index, start, end, context, repeat }: QuoteCandidate) => [
    -context,
    Math.abs(index - hintPage),
    index === hintPage && isSameRepeat(anchor, repeat) ? 0 : 1,
    index,
    start,
    end,
  ];
  const [best] = matchQuote(pages, anchor).toSorted((one, other) => compare(rank(one), rank(other)));
  return best && { index: best.index, ...foldedRangeToText(pages[best.index]!, best.start, best.end) };
}

/** Whether an anchor fits several places equally well. */
export function isQuoteAmbiguous(
  pages: readonly FoldedText[],
  anchor: QuoteAnchor,
  hintPage: number,
): boolean {
  const candidates = matchQuote(pages, anchor);
  const most = Math.max(...candidates.map(({ context }) => context));
  const best = candidates.filter(({ context }) => context === most);
  const near = best.filter(({ index }) => index === hintPage);
  if (near.some(({ repeat }) => isSameRepeat(anchor, repeat))) return false;
  return (near.length > 0 ? near : best).length > 1;
}

function isSameRepeat({ occurrence }: QuoteAnchor, repeat: number): boolean {
  return occurrence !== 0 && occurrence === repeat;
}

function occurrenceOf(page: FoldedText, quote: string, start: number): number {
  const matches = matchQuote([page], { quote, prefix: "", suffix: "" });
  if (matches.length < 2) return 0;
  const position = page.at.findIndex((at) => at >= start);
  return matches.findLast((match) => match.start <= position)?.repeat ?? 0;
}

function collapse(text: string): string {
  return text.replace(/\s+/g, " ");
}

/** Compares the first numbers that differ. */
function compare(one: readonly number[], other: readonly number[]): number {
  const at = one.findIndex((value, index) => value !== other[index]);
  return at < 0 ? 0 : one[at]! - other[at]!;
}

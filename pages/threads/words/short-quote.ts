const longestQuote = 40;

/** The beginning of a text, by which people know it again. */
export function shortQuote(text: string): string {
  return text.length > longestQuote ? `${text.slice(0, longestQuote).trimEnd()}…` : text;
}

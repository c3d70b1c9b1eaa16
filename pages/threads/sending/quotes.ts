/** Puts quoted passages before a text, as Markdown. */
export function joinQuotes(quotes: readonly string[], text: string): string {
  return [...quotes.map(asQuote), text].join("\n\n");
}

function asQuote(quote: string): string {
  return quote
    .split("\n")
    .map((line) => (line ? `> ${line}` : ">"))
    .join("\n");
}

/** Takes the quoted passages off the beginning of a text. */
export function splitQuotes(text: string): { readonly quotes: readonly string[]; readonly text: string } {
  const quotes: string[] = [];
  let rest = text;
  for (;;) {
    const lines = /^(?:>.*(?:\n|$))+/.exec(rest)?.[0];
    if (!lines) return { quotes, text: rest };
    quotes.push(lines.trimEnd().replace(/^> ?/gm, "").trimEnd());
    rest = rest.slice(lines.length).replace(/^(?:[^\S\n]*\n)+/, "");
  }
}

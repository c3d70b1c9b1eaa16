import { readDraft, setDraft } from "../data/drafts.ts";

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

export const quotesSuffix = ".quotes";
export const replySuffix = ".reply";

/** The passages that the next message of a chat quotes. */
export function quotesOf(draftKey: string): readonly string[] {
  return splitQuotes(readDraft(draftKey + quotesSuffix)).quotes;
}

export function setQuotes(draftKey: string, change: (quotes: readonly string[]) => readonly string[]): void {
  const quotes = [...new Set(change(quotesOf(draftKey)))];
  setDraft(draftKey + quotesSuffix, joinQuotes(quotes, "").trimEnd());
}

/** The task that the next message of a chat answers. */
export function readReply(draftKey: string): string {
  return readDraft(draftKey + replySuffix);
}

export function setReply(draftKey: string, taskId: string): void {
  setDraft(draftKey + replySuffix, taskId);
}

/** Leaves what was written after the text that is being sent. */
export function trimSentPrefix(draft: string, sent: string): string {
  if (!draft.startsWith(sent)) return draft;
  return draft.slice(sent.length).replace(/^(?:\s*\n| )/, "");
}

import type { FoldedText, TextMatch } from "~/pages/viewers/find/normalised-text.ts";
import { findQuote } from "~/pages/viewers/find/quote-anchor.ts";
import type { NoteDraft, NotePlace } from "./note-draft.ts";

export interface LocatedNote {
  readonly annotation: NoteDraft;
  /** Nothing while the text isn't known, and when the words are gone. */
  readonly found: TextMatch | undefined;
  /** Of the page, from 0 on. */
  readonly index: number;
  readonly start: number;
}

/** The page that a passage was noted on, from 0 on. A text without pages is one. */
export function passagePageIndex({ page }: NotePlace): number {
  return page ? page - 1 : 0;
}

/** Finds the words of notes again and puts the notes in the order of the text. */
export function locatePassages(
  notes: readonly NoteDraft[],
  /** Nothing until all pages are read. */
  texts: readonly FoldedText[] | undefined,
  /** Single pages that are known before. */
  known: ReadonlyMap<number, FoldedText>,
): readonly LocatedNote[] {
  const located: LocatedNote[] = [];
  for (const annotation of notes) {
    const hint = passagePageIndex(annotation);
    const found = annotation.passage && find(annotation.passage, hint, texts, known);
    const index = found?.index ?? hint;
    const before = located.at(-1);
    // A passage that isn't in the text any more keeps its place in the list, right after the note before it.
    const start = found?.start ?? (before?.index === index ? before.start : -1);
    located.push({ annotation, found, index, start });
  }
  return located.toSorted((one, other) => one.index - other.index || one.start - other.start);
}

function find(
  passage: NonNullable<NotePlace["passage"]>,
  page: number,
  texts: readonly FoldedText[] | undefined,
  known: ReadonlyMap<number, FoldedText>,
): TextMatch | undefined {
  if (texts) return findQuote(texts, passage, page);
  const own = known.get(page);
  const found = own && findQuote([own], passage);
  return found && { ...found, index: page };
}

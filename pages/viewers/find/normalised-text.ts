/** A text without what typesetting changes: spaces, the shapes of quotes and dashes, ligatures. */
export interface FoldedText {
  readonly text: string;
  readonly folded: string;
  /** For each unit of `folded`, where in `text` the character begins that it came from. */
  readonly at: readonly number[];
}

/** A place in one of several texts, such as the pages of a document. */
export interface TextMatch {
  readonly index: number;
  readonly start: number;
  readonly end: number;
}

const invisible = /[\s\u00AD\u200B-\u200F\u202A-\u202E\u2060-\u2064\u2066-\u2069\uFEFF]/gu;

export function foldText(text: string): FoldedText {
  let folded = "";
  const at: number[] = [];
  for (let index = 0; index < text.length;) {
    const character = String.fromCodePoint(text.codePointAt(index)!);
    const kept = foldCharacter(character);
    folded += kept;
    for (let unit = 0; unit < kept.length; unit += 1) at.push(index);
    index += character.length;
  }
  return { text, folded, at };
}

/** Leads a place in the folded text back to the text it came from. */
export function foldedRangeToText({ text, at }: FoldedText, start: number, end: number) {
  const last = at[end - 1]!;
  return { start: at[start]!, end: last + String.fromCodePoint(text.codePointAt(last)!).length };
}

function foldCharacter(character: string): string {
  const code = character.codePointAt(0)!;
  if (code < 128) return code === 32 || (code >= 9 && code <= 13) ? "" : character;
  // Decomposed, a double prime would be two single ones.
  return plainMarks(plainMarks(character).normalize("NFKD")).replace(invisible, "");
}

function plainMarks(text: string): string {
  return text
    .replace(/[\u2018-\u201B\u2032]/g, "'")
    .replace(/[\u201C-\u201F\u2033]/g, '"')
    .replace(/[\u2010-\u2015\u2212]/g, "-");
}

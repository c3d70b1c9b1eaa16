/** A piece of a line in one colour. */
export interface CodeToken {
  readonly content: string;
  readonly color?: string;
}

export interface ColouredText {
  readonly text: string;
  readonly lines: readonly (readonly CodeToken[])[];
}

/**
 * The lines of a text that may have changed since it was coloured. Lines that are still the same keep their colours,
 * also below a place where others came or went.
 */
export function codeLines(text: string, coloured: ColouredText | undefined): ColouredText["lines"] {
  if (coloured?.text === text) return coloured.lines;
  const lines = text.split(/\r?\n/);
  const known = coloured?.lines ?? [];
  const shift = known.length - lines.length;
  return lines.map((line, index) => {
    const kept = [known[index], known[index + shift]].find(
      (tokens) => tokens?.map(({ content }) => content).join("") === line,
    );
    return kept ?? [{ content: line }];
  });
}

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
  const known = coloured?.text.split(/\r?\n/) ?? [];
  const shift = known.length - lines.length;
  return lines.map((line, index) => {
    const at = [index, index + shift].find((place) => known[place] === line);
    return (at !== undefined && coloured?.lines[at]) || [{ content: line }];
  });
}

/** Of lines that were coloured anew, those that came out as before are the same ones, and needn't be drawn again. */
export function keepSameLines(
  lines: ColouredText["lines"],
  known: ColouredText["lines"] = [],
): ColouredText["lines"] {
  const shift = known.length - lines.length;
  return lines.map(
    (line, index) => [known[index], known[index + shift]].find((one) => one && isSameLine(one, line)) ?? line,
  );
}

function isSameLine(one: readonly CodeToken[], other: readonly CodeToken[]): boolean {
  return (
    one.length === other.length &&
    one.every(
      ({ content, color }, index) => content === other[index]!.content && color === other[index]!.color,
    )
  );
}

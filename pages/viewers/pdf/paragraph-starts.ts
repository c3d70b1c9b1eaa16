import type { TextItem } from "pdfjs-dist/types/src/display/api";

interface Line {
  /** Where in the page's text it begins. */
  readonly start: number;
  readonly height: number;
  /** How far up the page it stands. */
  readonly base: number;
  /** Where it ends, counted the way it is read. */
  readonly end: number;
  /** The width of its first word. */
  readonly word: number;
}

/** Lines this much larger, or further apart, belong to another paragraph. */
const otherLooks = 1.15;

/**
 * Where in a page's text each paragraph begins. A PDF knows only lines, so they are told by their looks: by their size
 * and distance, and by whether the next word would still have had room on the line before.
 */
export function paragraphStarts(items: readonly TextItem[], starts: readonly number[]): readonly number[] {
  const lines = linesOf(items, starts);
  const edge = Math.max(...lines.map(({ end }) => end));
  let pitch = Infinity;
  return lines.flatMap((line, index) => {
    const before = lines[index - 1];
    const down = before ? before.base - line.base : 0;
    const goesOn =
      before !== undefined &&
      !isLarger(line.height, before.height) &&
      !isLarger(before.height, line.height) &&
      down > 0 &&
      !isLarger(down, pitch) &&
      before.end + line.word > edge;
    pitch = goesOn ? down : Infinity;
    return goesOn ? [] : [line.start];
  });
}

function linesOf(items: readonly TextItem[], starts: readonly number[]): readonly Line[] {
  const lines: Line[] = [];
  let isInLine = false;
  for (const [index, { str, dir, width, height, transform, hasEOL }] of items.entries()) {
    const words = str.trimStart();
    if (words) {
      const [left, base] = transform.slice(4) as [number, number];
      const end = dir === "rtl" ? -left : left + width;
      const before = isInLine ? lines.pop() : undefined;
      const word = (width * words.search(/\s|$/)) / str.length;
      lines.push(
        before
          ? { ...before, end: Math.max(before.end, end) }
          : { start: starts[index]!, height, base, end, word },
      );
    }
    isInLine = !hasEOL && (isInLine || words !== "");
  }
  return lines;
}

function isLarger(one: number, other: number): boolean {
  return one > other * otherLooks;
}

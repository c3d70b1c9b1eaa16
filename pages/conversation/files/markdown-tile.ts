import { withoutPiledMarks } from "~/pages/base/piled-marks.ts";

const sizeLimit = 512 * 1024;
const shownLines = 40;

/** Whether a file is shown by its first words. */
export function showsMarkdownTile(name: string, sizeBytes: number): boolean {
  return /\.(?:md|markdown)$/i.test(name) && sizeBytes <= sizeLimit;
}

interface MarkdownLine {
  readonly text: string;
  readonly isHeading: boolean;
}

/**
 * The first lines of a document as they read without their markup. A pattern that begins with spaces looks at them from
 * their start only: a line may hold half a million.
 */
export function markdownTileLines(text: string): readonly MarkdownLine[] {
  return withoutPiledMarks(text)
    .split(/\r?\n/)
    .filter((line) => !/^[\s|:-]*$/.test(line))
    .slice(0, shownLines)
    .map((line) => {
      const plain = line
        .replace(/^\s*> ?/, "")
        .replace(/[*`]/g, "")
        .replace(/^\s*\|\s*/, "")
        .replace(/(?<!\s)\s*\|\s*$/, "")
        .replace(/(?<!\s)\s*\|\s*/g, "   ");
      const words = plain.replace(/^#{1,6}\s+/, "");
      return { text: words, isHeading: words !== plain };
    });
}

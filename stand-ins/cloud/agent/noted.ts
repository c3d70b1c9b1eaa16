import type { Annotation, FileAnnotations } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { shortened } from "../first-letters.ts";

/** A note that a person left on a file they sent along. */
export interface Noted {
  readonly path: string;
  /** Where it points, in words. */
  readonly place: string;
  readonly text: string;
  /** A picture to work from; empty when there is none. */
  readonly image: string;
}

export function notedOn(files: readonly FileAnnotations[]): readonly Noted[] {
  return files.flatMap(({ path, annotations }) =>
    annotations.map((note) => ({ path, place: placeOf(note), text: note.text, image: note.imagePath })),
  );
}

function placeOf({ page, area, at, span, passage, cells }: Annotation): string {
  const where = [
    passage && `“${shortened(passage.quote, 60)}”`,
    cells && [cells.sheet, cells.range].filter(Boolean).join(", "),
    area && partOf(area),
    page !== undefined && `page ${page}`,
    at !== undefined && timeOf(at),
    span && `${timeOf(span.start)} to ${timeOf(span.end)}`,
  ].filter(Boolean);
  const words = where.join(", ");
  return words.charAt(0).toUpperCase() + words.slice(1);
}

/** "top left", or "middle" for what is neither high nor low, left nor right. */
function partOf({ x, y, width, height }: NonNullable<Annotation["area"]>): string {
  const third = (at: number) => Math.min(2, Math.floor(at * 3));
  const words = [
    ["top", "", "bottom"][third(y + height / 2)],
    ["left", "", "right"][third(x + width / 2)],
  ].filter(Boolean);
  return words.join(" ") || "middle";
}

function timeOf(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, "0")}`;
}

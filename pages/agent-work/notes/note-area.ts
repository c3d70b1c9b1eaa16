import { clamp } from "~/pages/base/clamp.ts";

/** A part of a picture, page or frame, in fractions of it. Without width and height it is a spot. */
export interface NoteArea {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

interface Point {
  readonly x: number;
  readonly y: number;
}

/** A hand that trembles draws no box. */
const boxThreshold = 0.015;

/** What a drag from one point to another marks: a box, or the spot where it began. */
export function rectFromPoints(start: Point, end: Point): NoteArea {
  const [from, to] = [within(start), within(end)];
  const width = Math.abs(to.x - from.x);
  const height = Math.abs(to.y - from.y);
  if (width <= boxThreshold && height <= boxThreshold) return { ...from, width: 0, height: 0 };
  return { x: Math.min(from.x, to.x), y: Math.min(from.y, to.y), width, height };
}

/** The same area, as far to the side as there is room. */
export function movedArea({ x, y, width, height }: NoteArea, by: Point): NoteArea {
  return { x: clamp(x + by.x, 0, 1 - width), y: clamp(y + by.y, 0, 1 - height), width, height };
}

/** "32% from the left, 50% from the top": where the middle of an area is. */
export function placeText({ x, y, width, height }: NoteArea): string {
  const percent = (fraction: number) => `${Math.round(fraction * 100)}%`;
  return `${percent(x + width / 2)} from the left, ${percent(y + height / 2)} from the top`;
}

/** The notes that have an area, each with its number among all of them. */
export function numberedNoteAreas<Note extends { readonly area?: NoteArea | undefined }>(
  notes: readonly Note[],
): readonly { readonly note: Note; readonly area: NoteArea; readonly n: number }[] {
  return notes.flatMap((note, index) => (note.area ? [{ note, area: note.area, n: index + 1 }] : []));
}

function within({ x, y }: Point): Point {
  return { x: clamp(x, 0, 1), y: clamp(y, 0, 1) };
}

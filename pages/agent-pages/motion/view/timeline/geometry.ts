import { formatMediaTime, formatNoteTime } from "~/pages/ui/format.ts";

/** Room before the start of the piece and after its end, in pixels. */
export const insetStart = 10;
const insetEnd = 40;

export const mostZoom = 8;
export const zoomStep = 1.6;

const framesPerSecond = 30;
const steps = [1 / framesPerSecond, 0.1, 0.25, 0.5, 1, 2, 5, 10, 15, 30, 60] as const;
const labelPixels = 56;
const tickPixels = 8;

/** How many pixels a second takes when `zoom` times the viewport's width holds the piece. */
export function pixelsPerSecond(viewport: number, zoom: number, duration: number): number {
  return Math.max(0, (viewport * zoom - insetStart - insetEnd) / (duration || 1));
}

/** The seconds between two labels of the ruler, and between two of its ticks. */
export function rulerSteps(scale: number): { readonly label: number; readonly tick: number } {
  const label = steps.find((step) => step * scale >= labelPixels) ?? 60;
  const tick = steps.findLast((step) => step < label && step * scale >= tickPixels) ?? label;
  return { label, tick };
}

/** "0:05", "0:05.5", or "0:05f" for the fifth frame where single frames have room. */
export function rulerLabel(seconds: number, step: number): string {
  if (step >= 1) return formatMediaTime(seconds);
  if (step > steps[0]) return formatNoteTime(seconds);
  const frame = Math.round(seconds * framesPerSecond);
  return `${Math.floor(frame / framesPerSecond)}:${String(frame % framesPerSecond).padStart(2, "0")}f`;
}

const hoverGap = 6;
/** Around the playhead, where its own button lies. */
const playheadRoom = { before: 8, after: 32 };

interface HoverLabel {
  /** Where the pointer is, in pixels from the start of the piece like all the others. */
  readonly at: number;
  readonly width: number;
  /** What is in view. */
  readonly from: number;
  readonly to: number;
  readonly playhead: number;
}

/** The left edge of the time under the pointer: beside the pointer, or nowhere when neither side has room. */
export function hoverLabelLeft({ at, width, from, to, playhead }: HoverLabel): number | undefined {
  return [at + hoverGap, at - hoverGap - width].find((left) => {
    const right = left + width;
    const isClear = right <= playhead - playheadRoom.before || left >= playhead + playheadRoom.after;
    return left >= from && right <= to && isClear;
  });
}

interface Span {
  readonly from: number;
  readonly to: number;
}

const rowCount = 3;
const rowGap = 2;
export const leastCueWidth = 22;

/** The row in which each span goes, so that none covers another as long as there is room. */
export function packRows(spans: readonly Span[], scale: number): readonly number[] {
  const ends = Array.from({ length: rowCount }, () => -Infinity);
  const rows = new Map<Span, number>();
  for (const span of spans.toSorted((one, other) => one.from - other.from)) {
    const left = span.from * scale;
    const free = ends.findIndex((end) => end + rowGap <= left);
    const row = free >= 0 ? free : ends.indexOf(Math.min(...ends));
    ends[row] = left + Math.max((span.to - span.from) * scale, leastCueWidth);
    rows.set(span, row);
  }
  return spans.map((span) => rows.get(span)!);
}

/** Stills of a motion piece, side by side in one picture. */
export interface Storyboard {
  /** The SHA-256 of the page that it shows. */
  readonly page: string;
  readonly duration: number;
  /** Seconds from one still to the next. */
  readonly step: number;
  readonly cell: { readonly w: number; readonly h: number };
  /** Stills in a row. */
  readonly columns: number;
  readonly count: number;
}

/** Reads what the agent wrote about a storyboard; nothing when it doesn't fit a piece this long. */
export function parseStoryboard(value: unknown, duration: number): Storyboard | undefined {
  const { page, duration: own, step, cell, columns, count } = (value ?? {}) as Partial<Storyboard>;
  const { w, h } = cell ?? { w: 0, h: 0 };
  const isSound =
    typeof page === "string" &&
    /^[0-9a-f]{64}$/.test(page) &&
    isWithin(own, duration - 0.05, duration + 0.05) &&
    isWithin(step, 0.1, 10) &&
    isWhole(w, 320) &&
    isWhole(h, 240) &&
    isWithin(w / h, 0.25, 4) &&
    isWhole(columns, 64) &&
    isWhole(count, 2000) &&
    Math.abs(count - Math.ceil(own / step)) <= 1;
  return isSound ? { page, duration: own, step, cell: { w, h }, columns, count } : undefined;
}

function isWithin(value: unknown, least: number, most: number): value is number {
  return typeof value === "number" && value >= least && value <= most;
}

function isWhole(value: unknown, most: number): value is number {
  return Number.isInteger(value) && isWithin(value, 1, most);
}

/** Where a still lies in the picture, in pixels. */
export function stillAt({ cell, columns, count, step }: Storyboard, seconds: number) {
  const index = Math.min(count - 1, Math.max(0, Math.floor(seconds / step)));
  return { x: (index % columns) * cell.w, y: Math.floor(index / columns) * cell.h };
}

/** How large the whole picture is. */
export function sheetSize({ cell, columns, count }: Storyboard) {
  return { w: columns * cell.w, h: Math.ceil(count / columns) * cell.h };
}

/** The moment that stands for a whole piece: late enough to show something. */
export function posterMoment(seconds: number): number {
  return Math.min(1.5, 0.6 * seconds);
}

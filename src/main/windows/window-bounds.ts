interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Bounds extends Size {
  readonly x: number;
  readonly y: number;
}

export const minimumSize = { width: 640, height: 480 };
const firstSize = { width: 1440, height: 960 };

/** How much of a window's top edge must show for a person to drag it. */
const handle = { width: 120, height: 30 };

/** Reads the remembered bounds; anything that can't be a window of this app counts as none. */
export function parseBounds(text: string): Bounds | undefined {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    return undefined;
  }
  if (typeof value !== "object" || value === null) return undefined;
  const { x, y, width, height } = value as Record<string, unknown>;
  if (!isFinite(x) || !isFinite(y) || !isFinite(width) || !isFinite(height)) return undefined;
  if (width < minimumSize.width || height < minimumSize.height) return undefined;
  return { x, y, width, height };
}

/**
 * Where a window opens on a display: where it was left, or in the middle. macOS itself cuts one that is too high, but
 * leaves the buttons of one that is too wide outside.
 */
export function openingBounds(saved: Bounds | undefined, display: Bounds): Bounds | Size {
  if (saved && fits(saved, display)) return saved;
  const { width, height } = saved ?? firstSize;
  return { width: Math.min(width, display.width), height: Math.min(height, display.height) };
}

/** Whether a window has room on a display, and can be dragged there: the one it stood on may be gone. */
function fits({ x, y, width, height }: Bounds, display: Bounds): boolean {
  const shownWidth = Math.min(x + width, display.x + display.width) - Math.max(x, display.x);
  const top = y - display.y;
  return (
    width <= display.width &&
    height <= display.height &&
    shownWidth >= handle.width &&
    top >= -handle.height / 2 &&
    top <= display.height - handle.height
  );
}

function isFinite(value: unknown): value is number {
  return Number.isFinite(value);
}

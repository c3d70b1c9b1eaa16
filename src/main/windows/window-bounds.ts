export interface Bounds {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export const minimumSize = { width: 640, height: 480 };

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

/** Whether a window there can still be dragged: the display it stood on may be gone. */
export function reachable(window: Bounds, displays: readonly Bounds[]): boolean {
  return displays.some((display) => {
    const shownWidth =
      Math.min(window.x + window.width, display.x + display.width) - Math.max(window.x, display.x);
    const top = window.y - display.y;
    return shownWidth >= handle.width && top >= -handle.height / 2 && top <= display.height - handle.height;
  });
}

function isFinite(value: unknown): value is number {
  return Number.isFinite(value);
}

/** Between two frames, across and down. */
export const gap = 24;

/** How large frames are drawn so that a row of them is as wide as the page's header. */
export function frameScale(headerWidth: number, columns: number, frameWidth: number): number {
  return Math.max(0, headerWidth - gap * (columns - 1)) / columns / frameWidth;
}

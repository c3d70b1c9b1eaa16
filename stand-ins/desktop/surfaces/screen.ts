/*
 * Answers where windows can be, from a list that starts with one display of 1920 by 1200. The
 * lookups call needsReady first; getDisplayMatching does so through getAllDisplays.
 */
import type { Display, Rectangle } from "electron";
import { needsReady } from "../readiness.ts";
import { Surface } from "../surface.ts";

/** One display, which tests may replace. */
class Displays extends Surface {
  displays: readonly Pick<Display, "id" | "bounds" | "workArea" | "size" | "workAreaSize" | "scaleFactor">[] =
    [
      {
        id: 1,
        bounds: { x: 0, y: 0, width: 1920, height: 1200 },
        workArea: { x: 0, y: 25, width: 1920, height: 1175 },
        size: { width: 1920, height: 1200 },
        workAreaSize: { width: 1920, height: 1175 },
        scaleFactor: 1,
      },
    ];

  getAllDisplays() {
    needsReady("screen");
    return [...this.displays];
  }

  getPrimaryDisplay() {
    needsReady("screen");
    return this.displays[0]!;
  }

  /** The one that shows most of the bounds; the first, where none does. */
  getDisplayMatching({ x, y, width, height }: Rectangle) {
    // The area they share: bounds from x 1800 at the top, 400 wide and 300 high, share 120 × 300 =
    // 36000 with the first display. Each side stops at zero, as two negative ones would multiply
    // to a positive area.
    const shown = ({ bounds }: Pick<Display, "bounds">) =>
      Math.max(0, Math.min(x + width, bounds.x + bounds.width) - Math.max(x, bounds.x)) *
      Math.max(0, Math.min(y + height, bounds.y + bounds.height) - Math.max(y, bounds.y));
    // The sort is stable, so displays with equal areas keep the list's order.
    return this.getAllDisplays().toSorted((one, other) => shown(other) - shown(one))[0]!;
  }
}

export const screen = new Displays("screen");

import type { Display, Rectangle } from "electron";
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
    return [...this.displays];
  }

  getPrimaryDisplay() {
    return this.displays[0]!;
  }

  getDisplayMatching(area: Rectangle) {
    return this.displays.toSorted((a, b) => shared(b.bounds, area) - shared(a.bounds, area))[0]!;
  }

  getCursorScreenPoint() {
    return { x: 0, y: 0 };
  }
}

export const screen = new Displays("screen");

function shared(a: Rectangle, b: Rectangle): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  return Math.max(0, width) * Math.max(0, height);
}

import type { Display } from "electron";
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
    return this.displays[0]!;
  }
}

export const screen = new Displays("screen");

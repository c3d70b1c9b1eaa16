import { BrowserWindow } from "electron";
import type { Closing } from "./install.ts";

/** Asks every window that is open now to close. A page with unsaved changes may refuse. */
export async function closeWindows(limitMs: number): Promise<readonly Closing[]> {
  const closings = BrowserWindow.getAllWindows().map(
    (window) =>
      new Promise<Closing>((resolve) => {
        const limit = setTimeout(() => resolve("late"), limitMs);
        window.once("closed", () => {
          clearTimeout(limit);
          resolve("closed");
        });
        window.webContents.once("will-prevent-unload", () => {
          clearTimeout(limit);
          resolve("refused");
        });
        window.close();
      }),
  );
  return Promise.all(closings);
}

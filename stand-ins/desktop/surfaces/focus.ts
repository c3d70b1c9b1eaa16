import type { BrowserWindow } from "electron";

/** What menus and the app need of windows, kept where no browser is needed. */
export interface ShownWindow {
  readonly webContents: Pick<BrowserWindow["webContents"], "id" | "isDestroyed">;
  close(): void;
  minimize(): void;
  isFullScreen(): boolean;
  setFullScreen(on: boolean): void;
  /** Runs a standard editing or page command in the window's page. */
  runCommand(command: string): void;
}

let focused: ShownWindow | null = null;

export const focusedWindow = (): ShownWindow | null => focused;
export function setFocusedWindow(window: ShownWindow | null): void {
  focused = window;
}

import type { BrowserWindow, Menu } from "electron";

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
let shownMenu: Menu | undefined;

export const focusedWindow = (): ShownWindow | null => focused;
export function setFocusedWindow(window: ShownWindow | null): void {
  focused = window;
}

/** The context or tray menu last opened. */
export const openedMenu = (): Menu | undefined => shownMenu;
export function setOpenedMenu(menu: Menu): void {
  shownMenu = menu;
}

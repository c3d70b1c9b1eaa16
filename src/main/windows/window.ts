/*
 * Keeps the app to one window, shared through `current`, and remembers its bounds in a file
 * between runs. A request returns the existing window or creates one from the saved bounds, which
 * later moves and resizes write back. `closing` bridges the time between the close event and the
 * closed event: a request in between still gets the old window, and a new one is asked for once
 * that has gone.
 */
import { readFileSync } from "node:fs";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import {
  app,
  BrowserWindow,
  Menu,
  type MenuItemConstructorOptions,
  nativeTheme,
  screen,
  type WebContents,
} from "electron";
import { contextItems } from "./context-items.ts";
import { type Bounds, minimumSize, openingBounds, parseBounds } from "./window-bounds.ts";

const saveDelayMs = 500;

interface WindowOptions {
  readonly address: string;
  readonly preload: string;
  readonly arguments: readonly string[];
  readonly quiet: boolean;
  /** The window closes, unless its page keeps it open. */
  readonly closing: (contents: WebContents) => void;
  /** It has closed, and was asked for again meanwhile. */
  readonly reopen: () => void;
}

let current: BrowserWindow | undefined;
/** Since the window was last told to close. */
let closing: { isWantedAgain: boolean } | undefined;

/** The app's one window: whoever asks for it again gets it back until it closes. */
export function openWindow(options: WindowOptions): BrowserWindow {
  // A window on its way out is not destroyed yet, so the next line still returns it; this mark is
  // what brings a window back afterwards.
  if (closing) closing.isWantedAgain = true;
  const window = current && !current.isDestroyed() ? current : create(options);
  // A window outlives the crash of its page and would stay blank, so the address is loaded again.
  if (window.webContents.isCrashed()) void window.loadURL(options.address).catch(() => {});
  if (window.isMinimized()) window.restore();
  if (!options.quiet) window.focus();
  return window;
}

/** The app's window while it is open. */
export function appWindow(): BrowserWindow | undefined {
  return current;
}

function create(options: WindowOptions): BrowserWindow {
  const file = join(app.getPath("userData"), "window.json");
  const saved = savedBounds(file);
  // Bounds that lie on no display still match the nearest one; `openingBounds` then keeps their
  // size but not their place.
  const display = saved ? screen.getDisplayMatching(saved) : screen.getPrimaryDisplay();
  const window = new BrowserWindow({
    ...openingBounds(saved, display.workArea),
    minWidth: minimumSize.width,
    minHeight: minimumSize.height,
    title: app.name,
    ...(process.platform === "darwin" && {
      titleBarStyle: "hiddenInset" as const,
      titleBarOverlay: true,
      trafficLightPosition: { x: 16, y: 15 },
    }),
    backgroundColor: backgroundColor(),
    show: !options.quiet,
    webPreferences: {
      preload: options.preload,
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
      spellcheck: true,
      safeDialogs: true,
      backgroundThrottling: !options.quiet,
      // Lets a frame be told not to take the focus by itself.
      enableBlinkFeatures: "BlockingFocusWithoutUserActivation",
      additionalArguments: [...options.arguments],
    },
  });
  current = window;

  // `nativeTheme` outlives the window, so this listener must go when the window closes, or it
  // would call a destroyed window.
  const paint = () => window.setBackgroundColor(backgroundColor());
  nativeTheme.on("updated", paint);
  const stopSaving = saveBounds(window, file);
  window.on("close", () => {
    // Each attempt to close starts afresh. If the page keeps the window open, a mark set by a
    // later request is dropped here at the next attempt.
    closing = { isWantedAgain: false };
    options.closing(window.webContents);
  });
  window.once("closed", () => {
    nativeTheme.off("updated", paint);
    stopSaving();
    if (current === window) current = undefined;
    // Read before the reset, and both variables are cleared before `reopen` runs, so that a window
    // opened from there is created anew and not taken for the closing one.
    const isWantedAgain = closing?.isWantedAgain;
    closing = undefined;
    if (isWantedAgain) options.reopen();
  });
  contextMenu(window);
  void window.loadURL(options.address).catch(() => {});
  return window;
}

function backgroundColor(): string {
  return nativeTheme.shouldUseDarkColors ? "#0c0c0c" : "#ffffff";
}

/** Read at once: whatever else starts meanwhile, such as the engine, would hold up the window. */
function savedBounds(file: string): Bounds | undefined {
  // A missing or unreadable file, as on the first start, counts as no saved bounds.
  try {
    return parseBounds(readFileSync(file, "utf8"));
  } catch {
    return undefined;
  }
}

/**
 * Waits until the window has rested for `saveDelayMs`: moves at 0, 200 and 400 ms lead to one
 * write at 900 ms. The returned function cancels a save that is still waiting.
 */
function saveBounds(window: BrowserWindow, file: string): () => void {
  let timer: NodeJS.Timeout | undefined;
  const save = () => {
    // Full screen is skipped so that the file keeps the last ordinary bounds.
    if (window.isDestroyed() || window.isFullScreen()) return;
    const { x, y, width, height } = window.getNormalBounds();
    void writeFile(file, JSON.stringify({ x, y, width, height })).catch(() => {});
  };
  const saveSoon = () => {
    clearTimeout(timer);
    timer = setTimeout(save, saveDelayMs);
  };
  window.on("move", saveSoon);
  window.on("resize", saveSoon);
  return () => clearTimeout(timer);
}

function contextMenu(window: BrowserWindow): void {
  const { webContents } = window;
  webContents.on("context-menu", (_, under) => {
    const items: readonly MenuItemConstructorOptions[] = contextItems(under, {
      replace: (word) => webContents.replaceMisspelling(word),
      learn: (word) => webContents.session.addWordToSpellCheckerDictionary(word),
    });
    if (items.length) Menu.buildFromTemplate([...items]).popup({ window });
  });
}

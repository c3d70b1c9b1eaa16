import { BrowserWindow, nativeTheme } from "electron";

export interface ProgressWindow {
  readonly show: () => void;
  /** Changes what it says and what closing it does. */
  readonly become: (title: string, text: string, stop: () => void) => void;
  /** Takes it away without stopping anything. */
  readonly destroy: () => void;
  /** Settles once it can be shown without a flash. */
  readonly drawn: Promise<void>;
}

/** A small window, hidden at first, that says what the app is busy with. Closing it runs `stop`. */
export function progressWindow(title: string, text: string, stop: () => void): ProgressWindow {
  const window = new BrowserWindow({
    width: 380,
    height: 72,
    useContentSize: true,
    resizable: false,
    minimizable: false,
    maximizable: false,
    fullscreenable: false,
    show: false,
    title,
    backgroundColor: nativeTheme.shouldUseDarkColors ? "#121212" : "#ffffff",
    webPreferences: { sandbox: true, contextIsolation: true, nodeIntegration: false, javascript: false },
  });
  let stopped = stop;
  const drawn = new Promise<void>((resolve) => window.once("ready-to-show", () => resolve()));
  window.on("page-title-updated", (event) => event.preventDefault());
  window.on("close", () => stopped());
  const load = (words: string) => void window.loadURL(progressPage(words)).catch(() => {});
  load(text);
  return {
    show() {
      if (!window.isDestroyed()) window.show();
    },
    become(nextTitle, nextText, nextStop) {
      stopped = nextStop;
      if (window.isDestroyed()) return;
      window.setTitle(nextTitle);
      load(nextText);
    },
    destroy: () => window.destroy(),
    drawn,
  };
}

/** The window's page. It stands alone, since the app's own pages may not be served at that moment. */
function progressPage(text: string): string {
  const words = text.replace(/[&<>]/g, (character) => `&#${character.charCodeAt(0)};`);
  return `data:text/html;charset=utf-8,${encodeURIComponent(`<!doctype html>
<meta name="color-scheme" content="light dark">
<style>
  body { box-sizing: border-box; height: 100vh; margin: 0; padding: 0 20px; display: grid;
    align-content: center; gap: 12px; font: 13px system-ui; cursor: default; user-select: none; }
  div { position: relative; overflow: hidden; height: 4px; border-radius: 2px;
    background: color-mix(in srgb, currentColor 12%, transparent); }
  div::after { content: ""; position: absolute; inset: 0 auto 0 0; width: 30%; border-radius: 2px;
    background: #0a84ff; animation: slide 1.4s ease-in-out infinite; }
  @keyframes slide { from { left: -30%; } to { left: 100%; } }
</style>
${words}
<div></div>`)}`;
}

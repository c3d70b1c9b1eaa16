import { app, type BrowserWindow, powerMonitor, type WebContents } from "electron";
import type { Presence } from "~/src/shared/engine-messages.ts";

const idleAfterSeconds = 120;
const samplingMs = 15_000;

/** The chat that each page shows. */
const shownChats = new WeakMap<WebContents, string>();

/** Remembers the chat on a page's screen; anything that is no chat's id stands for none. */
export function showingChat(page: WebContents, session: unknown): void {
  shownChats.set(page, chatId(session));
}

/** Tells where the person is whenever that changes. Returns the sampler; forced, it tells in any case. */
export function presence(
  tell: (presence: Presence) => void,
  appWindow: () => BrowserWindow | undefined,
): (force?: boolean) => void {
  let locked = false;
  let last = "";

  const sample = (force = false) => {
    const window = appWindow();
    const current: Presence = {
      state: stateOf(locked ? "locked" : powerMonitor.getSystemIdleState(idleAfterSeconds)),
      session: (window && shownChats.get(window.webContents)) ?? "",
      focused: window?.isFocused() ?? false,
    };
    const text = JSON.stringify(current);
    if (text === last && !force) return;
    last = text;
    tell(current);
  };
  const lock = (next: boolean) => () => {
    locked = next;
    sample();
  };

  powerMonitor.on("lock-screen", lock(true));
  powerMonitor.on("suspend", lock(true));
  powerMonitor.on("unlock-screen", lock(false));
  powerMonitor.on("resume", lock(false));
  app.on("browser-window-focus", () => sample());
  app.on("browser-window-blur", () => sample());
  setInterval(sample, samplingMs);
  return sample;
}

function stateOf(idleState: string): Presence["state"] {
  return idleState === "active" || idleState === "locked" ? idleState : "idle";
}

function chatId(value: unknown): string {
  const isId = typeof value === "string" && /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(value);
  return isId ? value : "";
}

// What the app gets for `electron`.
import { once } from "node:events";
import { App } from "./app.ts";
import { BrowserWindow } from "./browser-window.ts";
import { startBrowser } from "./browser.ts";
import { readCommandLine } from "./command-line.ts";
import { presentVersions } from "./platform.ts";
import { session } from "./session.ts";
import { MenuItem } from "./surfaces/menu.ts";
import { showInTerminal } from "./surfaces/terminal.ts";
import { running } from "./utility-process.ts";

export { ipcMain } from "./ipc-main.ts";
export { MessageChannelMain } from "./ports.ts";
export { protocol } from "./protocol.ts";
export { clipboard, ClipboardItem } from "./surfaces/clipboard.ts";
export { dialog } from "./surfaces/dialog.ts";
export { Menu, MenuItem } from "./surfaces/menu.ts";
export { nativeImage } from "./surfaces/native-image.ts";
export { nativeTheme } from "./surfaces/native-theme.ts";
export { Notification } from "./surfaces/notification.ts";
export { powerMonitor } from "./surfaces/power-monitor.ts";
export { safeStorage } from "./surfaces/safe-storage.ts";
export { screen } from "./surfaces/screen.ts";
export { shell } from "./surfaces/shell.ts";
export { autoUpdater, crashReporter, net, systemPreferences } from "./surfaces/system.ts";
export { Tray } from "./surfaces/tray.ts";
export { utilityProcess } from "./utility-process.ts";
export { webContents } from "./web-contents.ts";
export { BrowserWindow, session };

const start = readCommandLine(process.argv.slice(2), process.env);

export const app = new App(start, {
  closeWindows: async () => {
    // Windows are asked one after the other, and the first that stays open stops the round; those
    // closed before it remain closed.
    for (const window of BrowserWindow.getAllWindows()) if (!(await window.tryToClose(true))) return false;
    return true;
  },
  processes: () =>
    [...running].map(({ pid = 0, serviceName }) => ({ pid, type: "Utility" as const, name: serviceName })),
  // `endBrowser` is looked up when this runs, so it is the real one as soon as the browser has
  // started.
  end: async () => {
    for (const service of running) service.kill();
    await endBrowser();
  },
});

/** A browser that takes longer to close hangs. */
const closingMs = 5000;

let browserEnds = false;
// Until the browser has started, the end of this process is what ends it.
let endBrowser = async () => {};
// Started at once, beside the app's own start.
const chromium = startBrowser(start, () => {
  // Set by `endBrowser`, so an end that was asked for isn't taken for a failure.
  if (browserEnds) return;
  // Its last window may take the browser along.
  if (!BrowserWindow.getAllWindows().length) {
    app.quit();
    return;
  }
  console.error("the browser has ended");
  app.exit(1);
});
if (start.debuggingPort !== 0) showInTerminal();
// The browser is still starting here, so windows get the promise of it.
BrowserWindow.parts = { app, chromium };
MenuItem.quit = () => app.quit();

chromium.then(
  ({ version, devtools, process: browser }) => {
    endBrowser = async () => {
      browserEnds = true;
      // A process that has already ended emits no second "exit", and waiting for one would never
      // finish.
      if (browser.exitCode !== null || browser.signalCode !== null) return;
      // Listens before the browser is told to close, so even an immediate exit is noticed.
      const ended = once(browser, "exit");
      // By itself it writes down what the pages have stored last.
      devtools.send("Browser.close").catch(() => {});
      // After five seconds the browser is killed, and that exit settles the same wait.
      const tooLate = setTimeout(() => browser.kill("SIGKILL"), closingMs);
      await ended;
      clearTimeout(tooLate);
    };
    // Versions and session are set up before `started` is called, so both are ready by then.
    presentVersions({ chrome: version });
    session.defaultSession.useBrowser(devtools);
    void app.started();
  },
  (error: unknown) => {
    console.error(error instanceof Error ? error.message : error);
    app.exit(1);
  },
);
// Without listeners Node would end at once on these signals, and neither windows nor services
// would be closed in order.
process.on("SIGTERM", () => app.quit());
process.on("SIGINT", () => app.quit());

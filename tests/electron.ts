// What `electron` gives in tests run by Node: the stand-in's surfaces without its browser.
import { tmpdir } from "node:os";
import { join } from "node:path";
import { App } from "~/stand-ins/desktop/app.ts";
import { readCommandLine } from "~/stand-ins/desktop/command-line.ts";
import { complete } from "~/stand-ins/desktop/complete.ts";

export { ipcMain } from "~/stand-ins/desktop/ipc-main.ts";
export { MessageChannelMain } from "~/stand-ins/desktop/ports.ts";
export { protocol } from "~/stand-ins/desktop/protocol.ts";
export { session } from "~/stand-ins/desktop/session.ts";
export { clipboard, ClipboardItem } from "~/stand-ins/desktop/surfaces/clipboard.ts";
export { dialog } from "~/stand-ins/desktop/surfaces/dialog.ts";
export { Menu, MenuItem } from "~/stand-ins/desktop/surfaces/menu.ts";
export { nativeImage } from "~/stand-ins/desktop/surfaces/native-image.ts";
export { nativeTheme } from "~/stand-ins/desktop/surfaces/native-theme.ts";
export { Notification } from "~/stand-ins/desktop/surfaces/notification.ts";
export { powerMonitor } from "~/stand-ins/desktop/surfaces/power-monitor.ts";
export { safeStorage } from "~/stand-ins/desktop/surfaces/safe-storage.ts";
export { screen } from "~/stand-ins/desktop/surfaces/screen.ts";
export { shell } from "~/stand-ins/desktop/surfaces/shell.ts";
export { autoUpdater, crashReporter, net, systemPreferences } from "~/stand-ins/desktop/surfaces/system.ts";
export { Tray } from "~/stand-ins/desktop/surfaces/tray.ts";

const start = readCommandLine(
  [join(import.meta.dirname, ".."), `--user-data-dir=${join(tmpdir(), `zumo-test-${process.pid}`)}`],
  process.env,
);

export const app = new App(start, {
  closeWindows: async () => true,
  processes: () => [],
  end: async () => {},
});

/** Without a browser there are no windows. */
export const BrowserWindow = complete("BrowserWindow", {
  getAllWindows: () => [],
  getFocusedWindow: () => null,
});

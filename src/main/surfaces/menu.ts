import { app, BrowserWindow, Menu, type MenuItemConstructorOptions } from "electron";
import { shortcutCommands } from "~/packages/agreed/shortcuts.ts";

interface MenuActions {
  /** Closes the page's current tab, not the window. */
  readonly closeTab: (window: BrowserWindow) => void;
  readonly pageCommand: (id: string) => void;
  readonly helpCenter: () => void;
}

/** Makes the application menu. Its handle tells whether an update waits for a restart. */
export function applicationMenu(actions: MenuActions): { readonly updateReady: (ready: boolean) => void } {
  const menu = Menu.buildFromTemplate(menuTemplate(process.platform, app.name, app.isPackaged, actions));
  Menu.setApplicationMenu(menu);
  return {
    updateReady(ready) {
      const check = menu.getMenuItemById("check-for-updates");
      const restart = menu.getMenuItemById("restart-to-update");
      if (check) check.visible = !ready;
      if (restart) restart.visible = ready;
    },
  };
}

function menuTemplate(
  platform: string,
  name: string,
  packaged: boolean,
  { closeTab, pageCommand, helpCenter }: MenuActions,
): MenuItemConstructorOptions[] {
  const isMac = platform === "darwin";
  const separator = { type: "separator" } as const;
  const command = (label: string, id: string): MenuItemConstructorOptions => ({
    label,
    click: () => pageCommand(id),
  });
  const aboutAndUpdates = [
    command(`About ${name}`, "app.about"),
    { ...command("Check for Updates…", "app.update"), id: "check-for-updates" },
    { ...command("Restart to Update", "app.update"), id: "restart-to-update", visible: false },
  ];
  const { label: closeLabel, keys } = shortcutCommands["files.close"];
  const closeKeys = "desktop" in keys ? keys.desktop : keys;

  return [
    isMac
      ? {
          label: name,
          submenu: [
            ...aboutAndUpdates,
            separator,
            { role: "services" },
            separator,
            { role: "hide" },
            { role: "hideOthers" },
            { role: "unhide" },
            separator,
            { role: "quit" },
          ],
        }
      : { role: "fileMenu" },
    { role: "editMenu" },
    {
      label: "View",
      submenu: [
        ...(packaged ? [] : [{ role: "toggleDevTools" } as const, separator]),
        { role: "resetZoom" },
        { role: "zoomIn" },
        // The plus sign needs Shift on most keyboards; people press the key without it.
        { role: "zoomIn", accelerator: "CommandOrControl+=", visible: false },
        { role: "zoomOut" },
        separator,
        { role: "togglefullscreen" },
      ],
    },
    {
      role: "windowMenu",
      submenu: [
        { role: "minimize" },
        ...(isMac ? [{ role: "zoom" } as const] : []),
        separator,
        {
          label: closeLabel.replace(/\b\p{L}/gu, (letter) => letter.toUpperCase()),
          accelerator: accelerator(closeKeys[0] ?? ""),
          click: (_, window) => {
            if (window instanceof BrowserWindow) closeTab(window);
          },
        },
        { role: "close", accelerator: "CommandOrControl+Shift+W" },
        ...(isMac ? [separator, { role: "front" } as const] : []),
      ],
    },
    {
      role: "help",
      submenu: [
        command("Keyboard Shortcuts", "help.shortcuts"),
        { label: "Help Center", click: helpCenter },
        separator,
        command("Send Feedback…", "help.feedback"),
        ...(isMac ? [] : [separator, ...aboutAndUpdates]),
      ],
    },
  ];
}

function accelerator(key: string): string {
  return key.replace(/^Mod\+/, "CommandOrControl+");
}

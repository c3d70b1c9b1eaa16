import type { Launched } from "./launch.ts";

/** Chooses an item of the application menu, as a person does whose window is in front. */
export function chooseInMenu({ app }: Launched, label: string): Promise<void> {
  return app.evaluate(({ BrowserWindow, Menu }, wanted) => {
    const items = Menu.getApplicationMenu()!.items.flatMap(({ submenu }) => submenu?.items ?? []);
    const item = items.find((one) => one.label === wanted)!;
    const window = BrowserWindow.getAllWindows()[0];
    // The system closes windows without asking the item.
    if (item.role === "close") window!.close();
    else item.click({}, window, window?.webContents);
  }, label);
}

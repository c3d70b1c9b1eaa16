/*
 * Checks sealing with a stored key, notifications that share an identifier, and menu items chosen
 * through their tree. Each test gets a fresh keychain folder, removed after it, so none meets
 * another's key.
 */
import { mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Menu } from "./menu.ts";
import { Notification } from "./notification.ts";
import { safeStorage } from "./safe-storage.ts";

let keychain: string;
beforeEach(() => {
  keychain = mkdtempSync(join(tmpdir(), "keychain-"));
  vi.stubEnv("STAND_IN_KEYCHAIN", keychain);
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(keychain, { recursive: true });
});

test("a sealed text opens with the keychain's key alone", async () => {
  const sealed = await safeStorage.encryptStringAsync("token");
  expect(sealed.includes("token")).toBe(false);
  expect(await safeStorage.decryptStringAsync(sealed)).toEqual({ result: "token", shouldReEncrypt: false });
  // The draft from which the key was linked is gone again.
  expect(readdirSync(keychain)).toEqual(["key"]);
  // The next call finds no key and makes a new one, so the sealed text fails its authentication.
  rmSync(join(keychain, "key"));
  await expect(safeStorage.decryptStringAsync(sealed)).rejects.toThrow("unable to authenticate");
});

test("what a person does with a notification reaches the oldest of its name that wasn’t closed", () => {
  const heard: string[] = [];
  const show = (title: string) => {
    const notification = new Notification({
      id: "chat",
      title,
      actions: [{ type: "button", text: "Allow" }],
    });
    for (const event of ["click", "action", "close"])
      notification.on(event, () => heard.push(`${title} ${event}`));
    notification.show();
    return notification;
  };
  const first = show("first");
  first.press("Allow");
  // Neither the press nor this removal closes “first”, so it stays the oldest open one and hears
  // the button of “second”.
  Notification.remove("chat");
  show("second").press("Allow");
  // Once “first” is closed, “second” is the oldest, and the click on “third” goes there.
  first.close();
  show("third").click();
  expect(heard).toEqual(["first action", "first action", "first close", "second click"]);
  expect(Notification.shown.size).toBe(0);
});

test("menu items are chosen as a person could choose them", () => {
  const chosen: string[] = [];
  const menu = Menu.buildFromTemplate([
    { role: "editMenu" },
    {
      label: "Zumo",
      submenu: [
        { id: "keep", type: "checkbox", click: ({ checked }) => chosen.push(`keep ${checked}`) },
        { id: "off", enabled: false, click: () => chosen.push("off") },
      ],
    },
  ]);
  // The disabled item stays silent, and the checkbox hears its new state at each choice: on, then
  // off.
  for (const id of ["keep", "off", "keep"]) menu.getMenuItemById(id)?.click();
  expect(chosen).toEqual(["keep true", "keep false"]);
  expect(menu.items[0]?.submenu?.items.map(({ label }) => label)).toContain("Select All");
});

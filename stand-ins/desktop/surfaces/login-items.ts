import { mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import type { LoginItemSettings, LoginItemSettingsOptions, Settings } from "electron";

type Status = LoginItemSettings["status"];
type Items = Readonly<Record<string, { readonly status: Status; readonly program: string }>>;

/** What the system says of the app's login item and background services, by the service's name. */
export const loginItems = {
  get: ({ serviceName = "" }: LoginItemSettingsOptions = {}): LoginItemSettings => {
    const status = read()[serviceName]?.status ?? "not-registered";
    const openAtLogin = status === "enabled";
    return {
      openAtLogin,
      status,
      wasOpenedAtLogin: false,
      executableWillLaunchAtLogin: openAtLogin,
      launchItems: [],
    };
  },
  set({ serviceName = "", openAtLogin }: Settings): void {
    const items = read();
    // What the person turned off in System Settings stays off until they allow it there.
    const isRefused = items[serviceName]?.status === "requires-approval";
    const status = !openAtLogin ? "not-registered" : isRefused ? "requires-approval" : "enabled";
    write({ ...items, [serviceName]: { status, program: process.execPath } });
  },
};

/** The played Mac keeps the items over restarts, and runs the services; without one they live in memory. */
const file = process.env["STAND_IN_MAC"] && join(process.env["STAND_IN_MAC"], "login-items.json");
let remembered: Items = {};

function read(): Items {
  if (!file) return remembered;
  try {
    return JSON.parse(readFileSync(file, "utf8")) as Items;
  } catch {
    return {};
  }
}

function write(items: Items): void {
  remembered = items;
  if (!file) return;
  mkdirSync(dirname(file), { recursive: true });
  // At once: an agent that reads half a file would take itself for unregistered, and end.
  writeFileSync(`${file}.new`, JSON.stringify(items));
  renameSync(`${file}.new`, file);
}

import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import type { LoginItemSettings, LoginItemSettingsOptions, Settings } from "electron";

type Status = LoginItemSettings["status"];

interface Item {
  readonly status: Status;
  readonly program: string;
  /** When it was taken off. For a moment, the system takes no new one. */
  readonly endedAt?: number;
}

type Items = Readonly<Record<string, Item>>;

const readyAgainMs = 500;

/** What the system says of an app's login item and background services, by the service's name. */
export function loginItems(program: string) {
  /** A service is one that the app's bundle describes. */
  const isKnown = (name: string) =>
    !name || existsSync(join(dirname(program), "../Library/LaunchAgents", name));
  return {
    get({ serviceName = "" }: LoginItemSettingsOptions = {}): LoginItemSettings {
      const status = isKnown(serviceName) ? (read()[serviceName]?.status ?? "not-registered") : "not-found";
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
      const item = items[serviceName];
      // What the person turned off in System Settings stays off until they allow it there, and what is on stays as it
      // is, whatever else the system forgot of it.
      const stays = openAtLogin && (item?.status === "requires-approval" || item?.status === "enabled");
      const isTooSoon = openAtLogin && Date.now() - (item?.endedAt ?? 0) < readyAgainMs;
      if (!isKnown(serviceName) || stays || isTooSoon) return;
      const next: Item = openAtLogin
        ? { status: "enabled", program }
        : { status: "not-registered", program, endedAt: Date.now() };
      write({ ...items, [serviceName]: next });
    },
  };
}

/** The played Mac keeps the items over restarts, and runs the services; without one they live in memory. */
function itemsFile(): string | undefined {
  const mac = process.env["STAND_IN_MAC"];
  return mac && join(mac, "login-items.json");
}

let remembered: Items = {};

function read(): Items {
  const file = itemsFile();
  if (!file) return remembered;
  try {
    return JSON.parse(readFileSync(file, "utf8")) as Items;
  } catch {
    return {};
  }
}

function write(items: Items): void {
  remembered = items;
  const file = itemsFile();
  if (!file) return;
  mkdirSync(dirname(file), { recursive: true });
  // At once: an agent that reads half a file would take itself for unregistered, and end.
  writeFileSync(`${file}.new`, JSON.stringify(items));
  renameSync(`${file}.new`, file);
}

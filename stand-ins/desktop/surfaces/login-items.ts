import type { LoginItemSettings, LoginItemSettingsOptions, Settings } from "electron";

type Status = LoginItemSettings["status"];
const items = new Map<string, Status>();

/** What the system says of the app's login item and background services. Tests set a status by name. */
export const loginItems = {
  get: ({ serviceName = "" }: LoginItemSettingsOptions = {}): LoginItemSettings => {
    const status = items.get(serviceName) ?? "not-registered";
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
    items.set(serviceName, openAtLogin ? "enabled" : "not-registered");
  },
  setStatus(serviceName: string, status: Status): void {
    items.set(serviceName, status);
  },
};

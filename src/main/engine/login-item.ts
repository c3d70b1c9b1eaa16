import { app } from "electron";
import type { Log } from "~/src/shared/log.ts";

/**
 * Reads or changes what macOS starts at login: the background agent or the app itself. Gives the item's status, or
 * nothing when macOS refuses.
 */
export function loginItem(
  item: "agent" | "login",
  change: string,
  appId: string,
  log: Log,
): string | undefined {
  const service =
    item === "agent" ? { type: "agentService" as const, serviceName: `${appId}.zmd.plist` } : {};
  try {
    if (change === "on" || change === "off")
      app.setLoginItemSettings({ ...service, openAtLogin: change === "on" });
    return app.getLoginItemSettings(service).status;
  } catch (error) {
    void log(`${item}:failed`, { change, error: String(error) });
    return undefined;
  }
}

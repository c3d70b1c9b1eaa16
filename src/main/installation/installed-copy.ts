import { statSync } from "node:fs";
import { join } from "node:path";
import { app } from "electron";
import type { Log } from "~/src/shared/log.ts";
import { runTool } from "~/src/shared/tools.ts";
import type { Launch } from "../manifest.ts";
import { clearStaging } from "./staging.ts";
import { strayScan } from "./strays.ts";

interface InstalledCopy {
  /** Looks for other copies of the app, at most once per version unless forced. */
  readonly scan: (forced: boolean) => void;
  /** Starts the app anew when its bundle was replaced while it ran; answers whether it does. */
  readonly relaunchIfReplaced: () => boolean;
}

/** Looks after the place where the app is installed. A copy without such a place has nothing to look after. */
export function installedCopy(
  launch: Launch,
  executable: string,
  restart: () => void,
  log: Log,
): InstalledCopy {
  const { home } = launch;
  if (!home) return { scan: () => {}, relaunchIfReplaced: () => false };
  const { appId } = launch.manifest;
  const launchedFrom = fileIdentity(executable);
  void clearStaging(home, appId, runTool).then((failed) => {
    if (failed.length) void log("copy:staging", { failed });
  });
  const unlistOthers = strayScan({
    appId,
    home,
    version: launch.version,
    record: join(app.getPath("userData"), "strays-unlisted"),
    log,
    run: runTool,
  });
  return {
    scan: (forced) => void unlistOthers(forced),
    relaunchIfReplaced() {
      const current = fileIdentity(executable);
      if (!launchedFrom || !current || current === launchedFrom) return false;
      void log("app:replaced");
      restart();
      return true;
    },
  };
}

/** What tells a file from the one that may have taken its place; nothing when it can't be read. */
function fileIdentity(path: string): string | undefined {
  try {
    const { dev, ino } = statSync(path, { bigint: true });
    return `${dev}:${ino}`;
  } catch {
    return undefined;
  }
}

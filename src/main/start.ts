import { mkdirSync, readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { app } from "electron";
import type { OwnFacts } from "~/src/shared/engine-messages.ts";
import { type Log, openLog } from "~/src/shared/log.ts";
import { messageOf } from "~/src/shared/message-of.ts";
import { readConfig } from "./config.ts";
import { type CrashReportSettings, readLaunch } from "./manifest.ts";
import { refuse } from "./refused.ts";
import { run } from "./run.ts";
import { openedLinks } from "./system-events.ts";
import { declareAppScheme } from "./windows/pages-source.ts";

/** Starts the app. It settles before the framework is ready, since the framework waits for this. */
export async function start(): Promise<void> {
  takeOwnFolder();
  const log = openLog(app.getPath("logs"), "main");
  const executable = app.getPath("exe");
  const launch = readLaunch({
    manifestText: readFileSync(join(app.getAppPath(), "package.json"), "utf8"),
    version: app.getVersion(),
    packaged: app.isPackaged,
    platform: process.platform,
    executable,
    environment: process.env,
  });
  const refusedFrom = launch.installed ? undefined : launch.home;
  const own = refusedFrom === undefined ? await startCrashReports(launch.crashReports, log) : undefined;

  const configured = app.whenReady().then(() => readConfig(launch, executable, log));
  declareAppScheme();
  app.enableSandbox();
  if (!app.requestSingleInstanceLock()) {
    app.exit(0);
    return;
  }

  const takeLinks = openedLinks();
  app.on("window-all-closed", () => {
    // On a Mac the app goes on: its engine, notifications and menu-bar item need no window.
    if (process.platform !== "darwin") app.quit();
  });
  process.on(
    "uncaughtException",
    (error) => void log("main:uncaught", { error: error.stack ?? String(error) }),
  );
  process.on("unhandledRejection", (reason) => void log("main:unhandled", { reason: String(reason) }));

  void configured
    .then(
      (config) =>
        refusedFrom === undefined
          ? run({ launch, executable, own, takeLinks, log }, config)
          : refuse(refusedFrom, launch, executable, log, config),
      (error: unknown) => stop("config:invalid", error, log),
    )
    .catch((error: unknown) => stop("start:failed", error, log));
}

/**
 * Whoever starts the app may give it a folder for all that it keeps, as `npm start` and the tests do. Nothing promises
 * that the framework goes by this switch itself.
 */
function takeOwnFolder(): void {
  const folder = app.commandLine.getSwitchValue("user-data-dir");
  if (!folder) return;
  mkdirSync(resolve(folder), { recursive: true });
  app.setPath("userData", resolve(folder));
}

async function stop(event: string, error: unknown, log: Log): Promise<void> {
  const reason = messageOf(error);
  process.stderr.write(`Zumo can’t start: ${reason}\n`);
  await log(event, { reason });
  app.exit(1);
}

/** The client is loaded only when there is somewhere to report to. */
async function startCrashReports(
  settings: CrashReportSettings | undefined,
  log: Log,
): Promise<OwnFacts | undefined> {
  if (!settings?.dsn) return undefined;
  try {
    const { reportCrashes } = await import("./crash-reports/crash-reports.ts");
    return reportCrashes(settings);
  } catch (error) {
    void log("crash-reports:failed", { error: String(error) });
    return undefined;
  }
}

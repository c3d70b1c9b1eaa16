import { join } from "node:path";
import { app } from "electron";
import type { EngineInit, OwnFacts } from "~/src/shared/engine-messages.ts";
import type { Configuration } from "../config.ts";
import { type Launch, testId } from "../manifest.ts";
import { copiesFolder } from "./asks.ts";

/** The engine's first message. `own` is there only while crash reporting runs. */
export function engineInit(
  launch: Launch,
  config: Configuration,
  sealed: boolean,
  own: OwnFacts | undefined,
): EngineInit {
  const { manifest, version } = launch;
  const { appId, build, bundle } = config;
  const data = app.getPath("userData");
  const projects = own && launch.crashReports?.crashLogs;
  const toldVersion = appId === testId ? launch.environment["ZUMO_MACOS_VERSION"] : undefined;
  return {
    type: "init",
    appId,
    product: app.name,
    version,
    logs: app.getPath("logs"),
    data,
    api: config.api,
    clientVersion: `desktop:${appId}:${version}+${build}`,
    clientKey: config.clientKey,
    sealed,
    zmd: config.zmd,
    build,
    built: manifest.built,
    commit: manifest.commit,
    background: config.installed,
    crashReports: own !== undefined,
    ...(projects && { crashLogs: { dir: config.crashLogs, bundle, projects, own } }),
    updates: config.updates,
    bundle,
    cache: join(data, "updates"),
    copies: copiesFolder(),
    os: toldVersion || process.getSystemVersion(),
    locale: app.getPreferredSystemLanguages()[0] ?? app.getLocale(),
  };
}

import { realpathSync } from "node:fs";
import { dirname, join } from "node:path";
import { recordOf } from "~/src/shared/unknown-values.ts";

export const shippingId = "com.zumo.desktop";
export const testId = "com.zumo.desktop.test";

/** What package.json tells the main process about this build. */
interface Manifest {
  readonly appId: string;
  /** An extra scheme of deep links. */
  readonly scheme: string;
  readonly build: string;
  /** An ISO time, or empty. */
  readonly built: string;
  readonly commit: string;
  readonly api: string;
  readonly bytes: string;
  readonly clientKey: string;
  readonly updates: string;
  readonly sentry?: CrashReportSettings;
}

export interface CrashReportSettings {
  readonly dsn?: string;
  readonly release?: string;
  readonly environment?: string;
  /** Where the crash logs of each outside program go, by the program's name. */
  readonly crashLogs?: Readonly<Record<string, string>>;
}

/** What holds from the first moment of a launch. */
export interface Launch {
  readonly manifest: Manifest;
  /** The app's own version. */
  readonly version: string;
  readonly packaged: boolean;
  /** Real path of the running app bundle. */
  readonly bundle: string;
  /** The app runs from its install path. */
  readonly installed: boolean;
  /** Where this build belongs; other copies of it refuse to run. */
  readonly home?: string;
  /** Settings from outside. The shipping build takes none. */
  readonly environment: Environment;
  readonly crashReports?: CrashReportSettings;
}

export type Environment = Readonly<Record<string, string | undefined>>;

/** Where each edition of the app belongs. */
export const installPaths: Readonly<Record<string, string>> = {
  [shippingId]: "/Applications/Zumo.app",
  "com.zumo.desktop.dev": "/Applications/Zumo Dev.app",
  "com.zumo.desktop.dev-local": "/Applications/Zumo Local.app",
};

export function readLaunch(facts: {
  readonly manifestText: string;
  readonly version: string;
  readonly packaged: boolean;
  readonly platform: string;
  readonly executable: string;
  readonly environment: Environment;
}): Launch {
  const { version, packaged } = facts;
  const manifest = parseManifest(facts.manifestText);
  const environment = manifest.appId === shippingId ? {} : facts.environment;
  const bundle = realPath(join(dirname(facts.executable), "..", ".."));
  const place = installPaths[manifest.appId];
  const home = packaged && facts.platform === "darwin" ? place : undefined;
  const crashReports = crashReportSettings(manifest.sentry, environment, version);
  return {
    manifest,
    version,
    packaged,
    bundle,
    installed: bundle === place,
    environment,
    ...(home && { home }),
    ...(crashReports && { crashReports }),
  };
}

/** The path with all its links followed, or as it stands when that fails. */
export function realPath(path: string): string {
  try {
    return realpathSync(path);
  } catch {
    return path;
  }
}

/** Builds for development may name another project for crash reports, or none by an empty text. */
function crashReportSettings(
  sentry: CrashReportSettings | undefined,
  environment: Environment,
  version: string,
): CrashReportSettings | undefined {
  const dsn = environment["ZUMO_SENTRY_DSN"];
  if (dsn === undefined) return sentry;
  if (!dsn) return undefined;
  const crashLogs = sentry?.crashLogs;
  return {
    release: `zumo-desktop@${version}`,
    environment: "development",
    ...sentry,
    dsn,
    ...(crashLogs && {
      crashLogs: Object.fromEntries(Object.keys(crashLogs).map((name) => [name, dsn])),
    }),
  };
}

function parseManifest(text: string): Manifest {
  const zumo = recordOf(recordOf(JSON.parse(text))["zumo"]);
  const textOf = (key: string) => (typeof zumo[key] === "string" ? zumo[key] : "");
  return {
    appId: textOf("appId") || "com.zumo.desktop.dev-local",
    scheme: textOf("scheme"),
    build: textOf("build"),
    built: textOf("built"),
    commit: textOf("commit"),
    api: textOf("api"),
    bytes: textOf("bytes"),
    clientKey: textOf("clientKey"),
    updates: textOf("updates"),
    ...(zumo["sentry"] ? { sentry: recordOf(zumo["sentry"]) } : {}),
  };
}

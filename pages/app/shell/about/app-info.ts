/*
 * Fetches what the app and the machine are, and words it for people. The query's result feeds two
 * texts: the lines to copy, and the record that can go with feedback. Both build on the same
 * version label and runtime text, so a change to either helper shows up in both.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { queryOptions } from "@tanstack/react-query";
import type { AppInfo } from "~/packages/api/gen/zumo/desktop/v1/app_info_pb.ts";
import { appInfoClient } from "~/pages/api/clients/app-info.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { formatDimensions } from "~/pages/ui/format.ts";

/** What the app and this machine are. It can't change while the page lives. */
export const appInfoQuery = queryOptions({
  queryKey: queryKeys.appInfo(),
  queryFn: async () => {
    const { info } = await appInfoClient.getAppInfo({});
    // Throwing puts the query into its error state, so whoever reads its data gets an AppInfo and
    // not an empty success.
    if (!info) throw new Error("The app didn’t say what it is.");
    return info;
  },
  staleTime: Infinity,
});

/**
 * Version "1.2.0" with build "348" gives "1.2.0 (348)". An empty build, or one equal to the
 * version, gives plain "1.2.0".
 */
export function versionLabel({ version, build }: Pick<AppInfo, "version" | "build">): string {
  return build && build !== version ? `${version} (${build})` : version;
}

/** The lines that tell a developer exactly which app this is. */
export function versionInfoText(info: AppInfo): string {
  // A missing build time or an empty commit leaves a falsy entry, which the filter removes, so no
  // blank line remains.
  return [
    `${info.name} ${versionLabel(info)}`,
    info.built && `Built ${timestampDate(info.built).toISOString()}`,
    info.commit && `Commit ${info.commit}`,
    `macOS ${info.os} (${info.arch})`,
    runtimeText(info),
  ]
    .filter(Boolean)
    .join("\n");
}

interface Display {
  readonly width: number;
  readonly height: number;
  readonly pixelRatio: number;
}

const commitLength = 12;
const bytesPerGigabyte = 2 ** 30;

/** What the person may send with their feedback. */
export function deviceDiagnostics(info: AppInfo, display: Display): Record<string, string> {
  // The space belongs to the commit: without one, this is empty and the app's line ends cleanly
  // after the version.
  const commit = info.commit && ` ${info.commit.slice(0, commitLength)}`;
  // Memory is a bigint of bytes, so it becomes a Number before the division, and is then rounded
  // to whole gigabytes.
  return {
    app: `${info.name} ${versionLabel(info)}${commit}`,
    macos: `${info.os} (${info.arch})`,
    processor: `${info.processor} (${info.cores} cores)`,
    memory: `${Math.round(Number(info.memory) / bytesPerGigabyte)} GB`,
    display: `${formatDimensions(display.width, display.height)} at ${display.pixelRatio}x`,
    runtime: runtimeText(info),
  };
}

function runtimeText({ framework, webEngine }: AppInfo): string {
  return `Electron ${framework}, Chromium ${webEngine}`;
}

import { basename } from "node:path";
import { installPaths } from "../src/main/manifest.ts";

/**
 * What an edition of the app is called. Its data folder, and what keeps a second start of it away, go by this name, so
 * that editions live side by side.
 */
export function productOf(appId: string, otherwise: string): string {
  return basename(installPaths[appId] ?? otherwise, ".app");
}

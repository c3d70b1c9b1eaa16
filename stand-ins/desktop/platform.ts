import { release } from "node:os";
import { showArchivesAsFolders } from "./archives.ts";

declare const __ELECTRON_VERSION__: string;

/** Makes this process look like one of the framework's. Tests on any machine can see the Mac's behaviour. */
export function presentProcess(type: "browser" | "utility"): void {
  const platform = process.env["STAND_IN_PLATFORM"] ?? process.platform;
  Object.defineProperty(process, "platform", { value: platform });
  Object.assign(process, {
    type,
    getSystemVersion: () => (platform === "darwin" ? "26.6" : release()),
  });
  presentVersions({ electron: __ELECTRON_VERSION__ });
  showArchivesAsFolders();
}

export function presentVersions(versions: Readonly<Record<string, string>>): void {
  Object.defineProperty(process, "versions", {
    value: Object.freeze({ ...process.versions, ...versions }),
    configurable: true,
  });
}

import { join } from "node:path";
import type { RunTool } from "./tools.ts";

/** What an app bundle says of itself under a key of its Info.plist. */
export async function bundleInfo(
  bundle: string,
  key: "CFBundleIdentifier" | "CFBundleVersion",
  run: RunTool,
): Promise<string> {
  const file = join(bundle, "Contents/Info.plist");
  const { stdout } = await run("/usr/bin/plutil", ["-extract", key, "raw", "-o", "-", file], {
    timeoutMs: 10_000,
  });
  return stdout.trim();
}

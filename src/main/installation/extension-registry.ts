import type { RunTool } from "~/src/shared/tools.ts";

const toolLimitMs = 10_000;

/** The drive's extension inside the app, by the name macOS knows it. */
export function driveExtension(appId: string): string {
  return `${appId}.drive`;
}

/** The registrations of an extension inside a bundle, or nothing when the system can't say. */
export async function registeredIn(
  bundle: string,
  extension: string,
  run: RunTool,
): Promise<readonly string[] | undefined> {
  const output = await run("/usr/bin/pluginkit", ["-m", "-A", "-D", "-v", "-i", extension], {
    timeoutMs: toolLimitMs,
  }).catch(() => undefined);
  return output?.stdout.split("\n").flatMap((line) => {
    const [name = "", uuid = "", , path = ""] = line.split("\t").map((part) => part.trim());
    const ours = name.replace(/^[-+!=?]\s*/, "").startsWith(`${extension}(`);
    return ours && uuid && path.startsWith(`${bundle}/`) ? [uuid] : [];
  });
}

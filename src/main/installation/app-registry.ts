import { spawn } from "node:child_process";
import { createInterface } from "node:readline";
import type { RunTool } from "~/src/shared/tools.ts";

// The bundles that macOS has seen, by which it opens files and finds extensions.

const appRegistry =
  "/System/Library/Frameworks/CoreServices.framework/Frameworks/LaunchServices.framework/Support/lsregister";
const unlistLimitMs = 10_000;
/** A Mac that has seen many apps takes tens of seconds to list them. */
const dumpLimitMs = 120_000;

/** Takes a bundle off the registry, where that can be done. */
export async function unlist(bundle: string, run: RunTool): Promise<void> {
  await run(appRegistry, ["-u", bundle], { timeoutMs: unlistLimitMs }).catch(() => {});
}

/** Lines of the app registry that tell where bundles lie and what they are. */
export async function* dumpAppRegistry(program = appRegistry): AsyncGenerator<string> {
  const child = spawn(
    "/bin/sh",
    ["-c", `"$1" -dump | /usr/bin/grep --line-buffered -E '^(-----|path:|identifier:)'`, "sh", program],
    // A group of its own, so that the limit ends both programs; what they found until then counts.
    { detached: true, stdio: ["ignore", "pipe", "ignore"] },
  );
  child.on("error", () => {});
  const limit = setTimeout(() => child.pid && process.kill(-child.pid, "SIGKILL"), dumpLimitMs);
  try {
    yield* createInterface({ input: child.stdout });
  } finally {
    clearTimeout(limit);
  }
}

/** The app bundles that the registry's lines list under an id. */
export async function listedAs(
  appId: string,
  lines: AsyncIterable<string> | Iterable<string>,
): Promise<readonly string[]> {
  const found = new Set<string>();
  let path = "";
  let ours = false;
  const close = () => {
    if (ours && path.endsWith(".app")) found.add(path);
    path = "";
    ours = false;
  };
  for await (const line of lines) {
    if (line.startsWith("-----")) close();
    path ||= /^path:\s*(.+?)(?: \(0x[0-9a-f]+\))?$/i.exec(line)?.[1] ?? "";
    if (/^identifier:\s*(\S+)/.exec(line)?.[1] === appId) ours = true;
  }
  close();
  return [...found];
}

import { runTool } from "./tools.ts";

const limitMs = 10_000;

/**
 * Removes whatever lies at a path, with all that it holds. Node can't remove an app bundle: the framework shows it the
 * bundle's archive as a folder, which it then fails to remove as one.
 */
export async function removeAll(path: string): Promise<void> {
  await runTool("/bin/rm", ["-rf", path], { timeoutMs: limitMs });
}

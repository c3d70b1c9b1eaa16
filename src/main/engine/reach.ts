import { constants } from "node:fs";
import { open } from "node:fs/promises";
import type { Log } from "~/src/shared/log.ts";

type Reach = "allowed" | "declined" | undefined;

/**
 * Makes the probe that opens a folder, which lets macOS ask the person for access to it. While the question is
 * on screen, further probes of the same folder wait for its answer instead of asking again.
 */
export function folderProbe(log: Log, openFolder = openAndClose): (folder: string) => Promise<Reach> {
  const running = new Map<string, Promise<Reach>>();
  const probe = async (folder: string): Promise<Reach> => {
    try {
      await openFolder(folder);
      return "allowed";
    } catch (error) {
      if (["EPERM", "EACCES"].includes((error as NodeJS.ErrnoException).code ?? "")) return "declined";
      void log("drive:reach", { error: String(error) });
      return undefined;
    }
  };
  return (folder) => {
    const asked = running.get(folder);
    if (asked) return asked;
    const result = probe(folder).finally(() => running.delete(folder));
    running.set(folder, result);
    return result;
  };
}

async function openAndClose(folder: string): Promise<void> {
  const handle = await open(folder, constants.O_RDONLY | constants.O_DIRECTORY);
  await handle.close();
}

import { randomUUID } from "node:crypto";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { writePrivate } from "~/src/shared/private-write.ts";

/** The id of this installation: made once, then kept for good. */
export async function installID(dataFolder: string): Promise<string> {
  const file = join(dataFolder, "notification-device");
  const kept = (await readFile(file, "utf8").catch(() => "")).trim();
  if (kept) return kept;
  const id = randomUUID();
  await writePrivate(file, id);
  return id;
}

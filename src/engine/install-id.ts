import { randomUUID } from "node:crypto";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { writePrivate } from "~/src/shared/private-write.ts";

const uuid = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** An id in a file of the data folder: made once, then kept for good. Anything else found there gives way to a new one. */
export async function keptId(
  dataFolder: string,
  name: "notification-device" | "installation-id",
): Promise<string> {
  const file = join(dataFolder, name);
  const kept = (await readFile(file, "utf8").catch(() => "")).trim();
  if (uuid.test(kept)) return kept;
  const id = randomUUID();
  await writePrivate(file, id);
  return id;
}

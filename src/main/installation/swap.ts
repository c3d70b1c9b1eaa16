import { renameSync } from "node:fs";
import { mkdir, stat, writeFile } from "node:fs/promises";
import { basename, join } from "node:path";
import { removeAll } from "~/src/shared/remove-all.ts";
import type { RunTool } from "~/src/shared/tools.ts";
import { driveExtension, registeredIn } from "./extension-registry.ts";
import { registrationsFile, stagingFolder } from "./staging.ts";

const copyLimitMs = 300_000;

interface Swap {
  /** The verified new bundle. */
  readonly update: string;
  /** Where the running bundle stands and the new one goes. */
  readonly place: string;
  readonly appId: string;
  readonly run: RunTool;
  /** Called right before the first rename; throws when the swap is no longer wanted. */
  readonly begin: () => void;
  readonly rename?: (from: string, to: string) => void;
}

/**
 * Puts the new bundle where the running one stands and parks that one beside it. When it fails, a bundle
 * stands there as before; if even that can't be had, the error names where the only one lies.
 */
export async function swapIn({ update, place, appId, run, begin, rename = renameSync }: Swap): Promise<void> {
  const staging = stagingFolder(place);
  const previous = join(staging, basename(place));
  const discard = () => removeAll(staging).catch(() => {});
  let incoming = update;
  try {
    await mkdir(staging);
    if ((await stat(update)).dev !== (await stat(staging)).dev) {
      // A rename can't cross volumes, and a copy is too slow for the moment when nothing stands in place.
      await mkdir(join(staging, "update"));
      incoming = join(staging, "update", basename(place));
      await run("/usr/bin/ditto", [update, incoming], { timeoutMs: copyLimitMs });
    }
    const registered = await registeredIn(place, driveExtension(appId), run);
    if (registered)
      await writeFile(join(staging, registrationsFile), registered.map((uuid) => `${uuid}\n`).join("")).catch(
        () => {},
      );
    begin();
    rename(place, previous);
  } catch (error) {
    await discard();
    throw error;
  }
  // Nothing may come between the two renames: the system forgets the drive when the place stays empty.
  try {
    rename(incoming, place);
  } catch (error) {
    restore(previous, place, rename, error);
    await discard();
    throw error;
  }
}

function restore(
  previous: string,
  place: string,
  rename: (from: string, to: string) => void,
  cause: unknown,
): void {
  try {
    rename(previous, place);
  } catch (error) {
    throw new Error(`${String(cause)}; then ${String(error)}; the app now lies at ${previous}`, {
      cause: error,
    });
  }
}

import { randomUUID } from "node:crypto";
import { mkdir, readdir } from "node:fs/promises";
import { dirname, join } from "node:path";
import { bundleInfo } from "~/src/shared/bundle-info.ts";
import { removeAll } from "~/src/shared/remove-all.ts";
import type { RunTool } from "~/src/shared/tools.ts";
import { compareVersions } from "~/src/shared/versions.ts";
import { refuseStrayEntries } from "./archive-entries.ts";

const codesign = "/usr/bin/codesign";

/** The code requirement of updates for a running bundle: its own, and a certificate of the same team. */
export async function signedAs(bundle: string, run: RunTool): Promise<string> {
  const { stdout, stderr } = await run(codesign, ["--display", "--verbose=2", "-r-", bundle], {
    timeoutMs: 60_000,
  });
  const designated = /^#?\s*designated => (.+)$/m.exec(stdout)?.[1];
  const team = /^TeamIdentifier=([A-Z0-9]{10})$/m.exec(stderr)?.[1];
  if (!designated || !team) throw new Error(`${bundle} isn't signed by a team`);
  return `(${designated}) and anchor apple generic and certificate leaf[subject.OU] = "${team}"`;
}

/**
 * Unpacks an update into a folder only this user can open, and answers the bundle once its signature holds and
 * it is newer than the running build.
 */
export async function unpack(
  archive: string,
  requirement: string,
  runningBuild: string,
  run: RunTool,
): Promise<string> {
  // What can't be removed costs room, not the update.
  await clearUnpacked(archive).catch(() => {});
  await refuseStrayEntries(archive);
  // macOS registers no app in a folder that ends so. Registered, its drive could take the place of the installed one.
  const folder = join(dirname(archive), `${randomUUID()}.noindex`);
  await mkdir(folder, { mode: 0o700 });
  try {
    await run("/usr/bin/ditto", ["-x", "-k", archive, folder], { timeoutMs: 300_000 });
    // A link named like an app is none: it would lead the signature check to some other, intact bundle.
    const apps = (await readdir(folder, { withFileTypes: true })).filter(
      (entry) => entry.isDirectory() && entry.name.endsWith(".app"),
    );
    if (apps.length !== 1) throw new Error(`the update holds ${apps.length} apps`);
    const bundle = join(folder, apps[0]!.name);
    // It fails for a single file that is read-only, which harms no update: the signature decides.
    await run("/usr/bin/xattr", ["-d", "-r", "com.apple.quarantine", bundle], { timeoutMs: 60_000 }).catch(
      () => {},
    );
    await run(codesign, ["--verify", "--deep", "--strict", "-R", `=${requirement}`, bundle], {
      timeoutMs: 300_000,
    });
    // The signature only proves who built it. An older build with known faults is signed as well.
    const build = await bundleInfo(bundle, "CFBundleVersion", run);
    if (compareVersions(build, runningBuild) <= 0) throw new Error(`the update holds build ${build}`);
    return bundle;
  } catch (error) {
    await removeAll(folder).catch(() => {});
    throw error;
  }
}

/** Removes what was unpacked beside an archive. */
export async function clearUnpacked(archive: string): Promise<void> {
  const folder = dirname(archive);
  for (const name of await readdir(folder))
    if (name.endsWith(".noindex")) await removeAll(join(folder, name));
}

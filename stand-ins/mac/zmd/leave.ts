/*
 * Gives up a drive in two ways, both reporting as JSON on stdout. signOut works through the
 * pending files before it ejects, while retire uploads nothing and moves the folder only if no
 * obstacle is found.
 */
import { renameSync } from "node:fs";
import { setTimeout as wait } from "node:timers/promises";
import { macFolder, readMac } from "../state.ts";
import { openDrive } from "./drive.ts";

const stepMs = 300;

/** Uploads what is left, ejects the drive, and prints how that goes, a line of JSON at a time. */
export async function signOut(support: string): Promise<number> {
  const drive = openDrive(support);
  const say = (line: object) => console.log(JSON.stringify(line));
  let last = "done";
  for (;;) {
    const pending = drive.pending().length;
    say({ pending, failing: last === "failing" });
    // A failing upload is tried again after each step, and held uploads wait without limit; only
    // an empty queue or full storage ends the loop.
    if (pending === 0 || last === "full") break;
    if (!readMac(macFolder()).isUploadHeld) last = await drive.upload();
    await wait(stepMs);
  }
  // Files can be left here after full storage, and then `kept` is true.
  const pending = drive.pending().length;
  const left = { pending, kept: pending > 0, storage_full: last === "full" };
  say({ ...left, ejecting: true });
  await wait(stepMs);
  if (drive.eject()) {
    say({ ...left, ejected: true });
    return 0;
  }
  say({ ...left, busy: true, error: "busy" });
  return 1;
}

/** Moves an enrollment's folder away, unless work would be lost with it; prints what that is. */
export function retire(support: string, target: string, confirmed: string | undefined): void {
  const drive = openDrive(support);
  const kept = drive.kept();
  // The caller must hand back exactly these keys in this order, so a file kept since then asks for
  // a new confirmation.
  const confirm = kept.map(({ key }) => key).join(",");
  const { extension, isDriveInUse } = readMac(macFolder());
  const pending = [
    ...(drive.pending().length > 0 ? ["changes not uploaded"] : []),
    ...(kept.length > 0 && confirm !== confirmed ? ["drive files only on this Mac"] : []),
    ...(extension === "on" ? [] : ["drive unchecked"]),
    ...(isDriveInUse ? ["drive in use"] : []),
  ];
  if (pending.length === 0) {
    // Ejecting comes first, while the drive's files still lie at the path that was mounted.
    drive.eject();
    renameSync(support, target);
  }
  // "Notes/a.txt" counts for "Notes", a file outside any folder for "~/Zumo"; each name appears
  // once.
  const spaces = [...new Set(kept.map(({ path }) => (path.includes("/") ? path.split("/")[0] : "~/Zumo")))];
  const examples = kept.slice(0, 3).map(({ path }) => path);
  console.log(
    JSON.stringify({
      pending,
      ...(kept.length > 0 && { kept: { files: kept.length, spaces, examples, confirm } }),
    }),
  );
}

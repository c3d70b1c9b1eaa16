/*
 * Mirrors the daemon's status files into the shared state and publishes when the picture changes.
 * follow reads them in timed passes and watches their folders, so that a change triggers a read
 * between passes. Reads can overlap, so readStatus numbers them and drops those that a newer one
 * overtook. unfollow ends passes and watches and clears what was read.
 */
import { type FSWatcher, watch } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { LocalDriveState } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { alive } from "~/src/shared/alive.ts";
import type { DriveReach } from "./drive-reach.ts";
import { keyOf } from "./key-of.ts";
import { disconnected, type ThisMac } from "./state.ts";
import { driveFrom, readJson, refusedSinceFrom, toolboxFrom, updateStatusFrom } from "./status-files.ts";

export interface Following {
  /** Starts or goes on following the daemon's status files. */
  readonly follow: () => void;
  /** Stops, and forgets what the files said. */
  readonly unfollow: () => void;
  readonly readStatus: () => Promise<void>;
  /** Calls `looked` whenever the files were read in their turn, whether they changed or not. */
  readonly afterEachLook: (looked: () => void) => void;
}

const passMs = 5000;
/** The daemon makes its folders as it starts. */
const unwatchedPassMs = 250;

/** Follows what the daemon writes of itself. */
export function following(mac: ThisMac, reach: DriveReach): Following {
  const { state, clock } = mac;
  const files = {
    updates: join(mac.folder, "updates"),
    drive: join(mac.folder, "drive"),
    toolbox: `${mac.folder}-toolbox`,
  };
  const watches = new Map<string, FSWatcher>();
  let cancelPass = () => {};
  let tellLooked = () => {};
  let begun = 0;
  let applied = 0;
  let published = "";

  const readStatus = async (): Promise<void> => {
    begun += 1;
    const number = begun;
    const [status, refused, driveStatus, toolbox] = await Promise.all([
      readJson(join(files.updates, "status.json")),
      readJson(join(files.updates, "refused.json")),
      readJson(join(files.drive, "status.json")),
      readJson(join(files.toolbox, "status.json")),
    ]);
    // If read 2 lands first, applied is 2 and read 1 stops here, so older contents can't overwrite
    // newer ones.
    if (number <= applied) return;
    applied = number;
    const previous = state.drive;
    state.refusedSince = refusedSinceFrom(refused);
    state.status = updateStatusFrom(status);
    state.drive = driveFrom(driveStatus, { now: clock.now(), home: homedir(), alive });
    const word = state.drive?.drive.state;
    if (word !== previous?.drive.state)
      void mac.log("drive", {
        state: word === undefined ? "none" : LocalDriveState[word],
        pid: state.status?.pid,
      });
    // Needs the new state.drive in place to compare it with previous, and must run before the key
    // is made, because it may reset state.reached.
    reach.heard(previous);
    state.toolbox = toolboxFrom(toolbox, alive);
    const key = keyOf([state.status, state.drive, state.reached, state.toolbox, disconnected(mac)]);
    if (key === published) return;
    published = key;
    mac.publish();
  };

  const follow = (): void => {
    // follow is also called from outside, as at each spawn of the daemon; without this, every such
    // call would add another chain of passes.
    cancelPass();
    // The filter also starts the watches that are lacking. While updates has none, or when any has
    // just begun, the next pass comes after 250 ms instead of 5000.
    const isNew = Object.values(files).filter((folder) => !watches.has(folder) && startWatch(folder));
    void readStatus().then(() => tellLooked());
    cancelPass = clock.after(watches.has(files.updates) && !isNew.length ? passMs : unwatchedPassMs, follow);
  };

  const startWatch = (folder: string): boolean => {
    try {
      const watcher = watch(folder, () => void readStatus());
      const forget = () => {
        watcher.close();
        // After unfollow and a new follow the folder may have another watcher, whose entry must
        // stay.
        if (watches.get(folder) === watcher) watches.delete(folder);
      };
      watcher.on("error", forget);
      watches.set(folder, watcher);
      return true;
    } catch {
      // watch throws for a folder that doesn't exist yet; the next pass tries again.
      return false;
    }
  };

  return {
    follow,
    readStatus,
    // Holds a single callback: a second call replaces the first.
    afterEachLook: (looked) => void (tellLooked = looked),
    unfollow() {
      cancelPass();
      for (const watcher of watches.values()) watcher.close();
      watches.clear();
      // Reads still under way now count as overtaken and can't bring back what is cleared below.
      applied = begun;
      // Makes the first read after a new follow publish, even if the files say the same as before.
      published = "";
      state.status = undefined;
      state.drive = undefined;
      state.toolbox = undefined;
      state.refusedSince = 0;
    },
  };
}

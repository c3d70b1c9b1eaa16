/*
 * Turns the JSON that the daemon writes about itself into typed values for the update, the drive,
 * the toolbox and a refusal by the gateway. Reading and checking are separate steps: readJson
 * yields an unknown value, and the converters test its fields before they use them. The time, the
 * home folder and the liveness check come in as arguments, so a converter holds no state and reads
 * no file. Where a required field has the wrong type, the status as a whole is undefined, while
 * optional fields fall back one by one.
 */
import { readFile } from "node:fs/promises";
import type { MessageInitShape } from "@bufbuild/protobuf";
import {
  type LocalDriveKeptFileSchema,
  LocalDriveNetworkVolumes,
  type LocalDriveSchema,
  LocalDriveState,
  LocalToolboxState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { isPid, listOf, recordOf, textOf, wholeNumber } from "~/src/shared/unknown-values.ts";

// What the daemon tells about itself, in JSON files that it rewrites. Nothing in them is trusted.

export interface UpdateStatus {
  readonly pid: number;
  /** Above 0 once the daemon holds a connection that the gateway welcomed. */
  readonly generation: number;
  readonly version: string;
  /** How far a restart onto an update is. */
  readonly state: string;
}

export interface Drive {
  /** The mount point's full path. */
  readonly at: string;
  readonly drive: MessageInitShape<typeof LocalDriveSchema> & { readonly state: LocalDriveState };
}

export interface ToolboxStatus {
  readonly state: LocalToolboxState;
  readonly message: string;
}

interface Surroundings {
  readonly now: number;
  readonly home: string;
  readonly alive: (pid: number) => boolean;
}

/** A status file that is older than this says nothing any more. */
const staleMs = 15_000;

/**
 * Four of the daemon's words fold into STARTING, "ejected" among them. A word that isn't listed
 * becomes UNAVAILABLE in driveFrom.
 */
const driveStates: Readonly<Record<string, LocalDriveState>> = {
  starting: LocalDriveState.STARTING,
  restarting: LocalDriveState.STARTING,
  updating: LocalDriveState.STARTING,
  ejected: LocalDriveState.STARTING,
  mounted: LocalDriveState.MOUNTED,
  needs_enable: LocalDriveState.NEEDS_ENABLE,
  extension_missing: LocalDriveState.EXTENSION_MISSING,
  blocked: LocalDriveState.BLOCKED,
};

const toolboxStates: Readonly<Record<string, LocalToolboxState>> = {
  installing: LocalToolboxState.INSTALLING,
  ready: LocalToolboxState.READY,
  failed: LocalToolboxState.FAILED,
};

/** Undefined for a file that is missing or only half written. */
export async function readJson(file: string): Promise<unknown> {
  try {
    return JSON.parse(await readFile(file, "utf8")) as unknown;
  } catch {
    return undefined;
  }
}

export function updateStatusFrom(value: unknown): UpdateStatus | undefined {
  const { pid, generation, version, state } = recordOf(value);
  // Only pid and generation are required. A generation of 0 passes too, and means that no
  // connection was welcomed yet.
  if (!isPid(pid) || typeof generation !== "number") return undefined;
  return { pid, generation, version: textOf(version), state: textOf(state) };
}

/** When the gateway began to refuse this Mac; 0 for not refused. */
export function refusedSinceFrom(value: unknown): number {
  const { since } = recordOf(value);
  return typeof since === "number" ? since : 0;
}

export function driveFrom(value: unknown, { now, home, alive }: Surroundings): Drive | undefined {
  const { pid, state, point, message, pending, updated, volumes, quota_held: isFull } = recordOf(value);
  if (typeof state !== "string" || typeof point !== "string" || typeof message !== "string") return undefined;
  // With the home /Users/maya, /Users/maya/Zumo shows as ~/Zumo. The slash in the test keeps
  // /Users/maya2/Zumo as it is.
  const shown = point.startsWith(`${home}/`) ? `~${point.slice(home.length)}` : point;
  // A status without a pid counts as running, so that its age alone decides.
  const isRunning = pid === undefined || (isPid(pid) && alive(pid));
  // The distance counts in both directions: a stamp 15 seconds ahead of the clock is as stale as
  // one 15 seconds behind.
  if (!isRunning || typeof updated !== "number" || Math.abs(now - updated) >= staleMs)
    return {
      at: point,
      drive: {
        point: shown,
        state: LocalDriveState.UNKNOWN,
        message: isRunning
          ? "Zumo’s runtime on this Mac isn’t answering, so the drive’s state is unknown for now."
          : "Zumo’s runtime on this Mac isn’t running, so nothing keeps the drive up.",
      },
    };
  // Entries that aren't objects are dropped first, so they add nothing to the sums and lists
  // below.
  const shelves = listOf(volumes)
    .filter((one) => typeof one === "object" && one !== null)
    .map(recordOf);
  // One volume whose repairs are blocked is enough for UNDECIDED, and only a literal true counts
  // for that and for storageFull.
  return {
    at: point,
    drive: {
      point: shown,
      state: driveStates[state] ?? LocalDriveState.UNAVAILABLE,
      message,
      pending: wholeNumber(pending),
      storageFull: isFull === true,
      kept: shelves.reduce((sum, { recovery }) => sum + wholeNumber(recovery), 0n),
      keptFiles: shelves.flatMap(keptFilesOf),
      networkVolumes: shelves.some((one) => one["repairs_blocked"] === true)
        ? LocalDriveNetworkVolumes.UNDECIDED
        : LocalDriveNetworkVolumes.UNSPECIFIED,
    },
  };
}

/**
 * Stricter than driveFrom about the process, as a missing pid gives undefined here, but the status
 * may have any age.
 */
export function toolboxFrom(value: unknown, alive: (pid: number) => boolean): ToolboxStatus | undefined {
  const { pid, state, message } = recordOf(value);
  if (!isPid(pid) || !alive(pid) || typeof state !== "string") return undefined;
  return { state: toolboxStates[state] ?? LocalToolboxState.UNSPECIFIED, message: textOf(message) };
}

function keptFilesOf(
  volume: Readonly<Record<string, unknown>>,
): MessageInitShape<typeof LocalDriveKeptFileSchema>[] {
  // Only a volume with a repository puts its name in front: "site" and "a.txt" give "site/a.txt",
  // while without one the path stays "a.txt".
  const folder = typeof volume["repository"] === "string" ? `${textOf(volume["name"])}/` : "";
  return listOf(volume["recovery_files"]).flatMap((value) => {
    const { key, path, length, kept } = recordOf(value);
    // An entry without a key or a time is left out, and the others still count.
    if (typeof key !== "string" || typeof kept !== "number") return [];
    // The fraction is cut off before the conversion, so 12.9 becomes 12 whole seconds.
    const seconds = wholeNumber(Math.trunc(kept));
    return [{ key, path: `${folder}${textOf(path)}`, size: wholeNumber(length), keptAt: { seconds } }];
  });
}

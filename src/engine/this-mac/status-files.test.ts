/*
 * Checks how the status files that the daemon writes are read, with the time, the home folder and
 * the test for a living process all fixed. `read` starts from a healthy, mounted drive and lays
 * the fields of a case over it, so each case names just what differs.
 */
import { expect, test } from "vitest";
import {
  LocalDriveNetworkVolumes,
  LocalDriveState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { driveFrom, toolboxFrom, updateStatusFrom } from "./status-files.ts";

const now = 1_800_000_000_000;
const running = 41;
/**
 * Process 41 alone is alive; 42 in the cases below is a writer that has ended.
 */
const alive = (pid: number) => pid === running;
const read = (status: object) =>
  driveFrom(
    { pid: running, state: "mounted", point: "/Users/maya/Zumo", message: "", updated: now, ...status },
    { now, home: "/Users/maya", alive },
  )?.drive;

const isntAnswering = "Zumo’s runtime on this Mac isn’t answering, so the drive’s state is unknown for now.";
const isntRunning = "Zumo’s runtime on this Mac isn’t running, so nothing keeps the drive up.";

// The limit is exact: a status 14,999 ms old still counts and one of 15,000 ms doesn't. A time 20
// seconds ahead or one that isn't a number is no better than an old one, and an unfamiliar state
// becomes UNAVAILABLE.
test.each([
  [{}, LocalDriveState.MOUNTED, ""],
  [{ state: "ejected" }, LocalDriveState.STARTING, ""],
  [{ state: "needs_enable" }, LocalDriveState.NEEDS_ENABLE, ""],
  [{ state: "a word of a later version" }, LocalDriveState.UNAVAILABLE, ""],
  [{ updated: now - 14_999 }, LocalDriveState.MOUNTED, ""],
  [{ updated: now - 15_000 }, LocalDriveState.UNKNOWN, isntAnswering],
  [{ updated: now + 20_000 }, LocalDriveState.UNKNOWN, isntAnswering],
  [{ updated: "today" }, LocalDriveState.UNKNOWN, isntAnswering],
  [{ pid: 42 }, LocalDriveState.UNKNOWN, isntRunning],
])("a drive status with %j", (status, state, message) => {
  expect(read(status)).toMatchObject({ point: "~/Zumo", state, message });
});

test("the drive's files that only this Mac has, whatever the daemon writes of them", () => {
  const file = { key: "a", path: "a/b.txt", length: 12, kept: 1_700_000_000.9 };
  const drive = read({
    pending: 1.5,
    quota_held: true,
    volumes: [
      { name: "Team", repository: "r1", recovery: 2, recovery_files: [file, { path: "no key" }] },
      { name: "Team", recovery: 1, recovery_files: [file], repairs_blocked: true },
      "not a volume",
    ],
  });
  // The kept count is the sum of both volumes, 2 + 1 = 3, not the number of files listed. The
  // entry without a key and the text among the volumes are dropped, a pending count of 1.5 reads
  // as 0, and the fraction of the kept time is cut off.
  expect(drive).toMatchObject({
    pending: 0n,
    storageFull: true,
    kept: 3n,
    networkVolumes: LocalDriveNetworkVolumes.UNDECIDED,
    keptFiles: [
      { key: "a", path: "Team/a/b.txt", size: 12n, keptAt: { seconds: 1_700_000_000n } },
      { path: "a/b.txt" },
    ],
  });
});

test("what says nothing counts as absent", () => {
  // The spread in `read` lets an explicit undefined replace the default, so this is a status
  // without a mount point.
  expect(read({ point: undefined })).toBeUndefined();
  expect(updateStatusFrom({ pid: running, generation: "1" })).toBeUndefined();
  // A signal to -1 would reach every process of the person.
  expect(updateStatusFrom({ pid: -1, generation: 1 })).toBeUndefined();
  // The state says ready, but process 42, which wrote it, is gone.
  expect(toolboxFrom({ pid: 42, state: "ready" }, alive)).toBeUndefined();
});

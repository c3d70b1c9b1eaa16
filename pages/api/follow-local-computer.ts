/*
 * Keeps one stream open for the local computer and one for its setup, and hands each snapshot to
 * the follower. The follower itself serves as followStream's callbacks, so news of breaks and
 * refusals reaches the same object as the snapshots.
 */
import type {
  LocalComputer,
  LocalComputerSetup,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { localComputerClient } from "./clients/local-computer.ts";
import { followStream, type FollowCallbacks } from "./follow-stream.ts";
import { readStream } from "./read-stream.ts";

interface SnapshotFollower<Snapshot> extends FollowCallbacks {
  readonly snapshot: (snapshot: Snapshot) => void;
}

export function followLocalComputer(
  signal: AbortSignal,
  follower: SnapshotFollower<LocalComputer>,
): Promise<void> {
  // The request names no place to resume from, so a reopened stream is asked for in the same way
  // as the first.
  return followStream(signal, follower, (attempt, heard) =>
    readStream(
      localComputerClient.watchLocalComputer({}, { signal: attempt }),
      attempt,
      heard,
      ({ computer }) => {
        if (computer) follower.snapshot(computer);
      },
    ),
  );
}

export function followLocalComputerSetup(
  signal: AbortSignal,
  follower: SnapshotFollower<LocalComputerSetup>,
): Promise<void> {
  return followStream(signal, follower, (attempt, heard) =>
    readStream(
      localComputerClient.watchLocalComputerSetup({}, { signal: attempt }),
      attempt,
      heard,
      ({ setup }) => {
        // A message without a setup isn't passed on.
        if (setup) follower.snapshot(setup);
      },
    ),
  );
}

/*
 * Holds the revision chosen in a place and runs the two restores from it: all that was deleted
 * since, or one file alone. A success goes through `finish`, which replaces the choice with the
 * outcome, while a failure leaves the choice standing so that it can be tried again. Both
 * mutations end in `onSettled`, whether they worked or not.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import type { HistoryRevision } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { nowNs } from "~/pages/repositories/edits.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { recoverAll } from "~/pages/repositories/recovery.ts";
import { restoreRevision } from "~/pages/repositories/restore-revision.ts";
import { filesKeeper } from "~/pages/repositories/sync/files-keeper.ts";
import { countNoun, deletedOutcomeLines, type OutcomeLine } from "./deleted-groups.ts";
import { revisionTime } from "./revision-texts.ts";
import type { RecoveryPreview } from "./use-recovery-preview.ts";

interface PlaceRestoreOptions {
  readonly source: RepositorySource;
  /** What the place is called. */
  readonly name: string;
  readonly onSettled: () => void;
}

interface FileRestore {
  readonly file: FileEntry;
  readonly revision: HistoryRevision;
}

/** The service keeps what was deleted for this long. */
const keptNs = 7n * 24n * 60n * 60n * 1_000_000_000n;

/** The revision that a person has chosen, what they bring back from it, and what came of that. */
export function usePlaceRestore({ source, name, onSettled }: PlaceRestoreOptions) {
  const keeper = filesKeeper(useQueryClient(), source.repository);
  const [chosen, setChosen] = useState<{ readonly revision: HistoryRevision; readonly isOld: boolean }>();
  const [outcome, setOutcome] = useState<readonly OutcomeLine[]>();
  const finish = (lines: readonly OutcomeLine[]): void => {
    setOutcome(lines);
    setChosen(undefined);
  };
  const bringBack = useMutation({
    // Takes the finished preview, so the entries sent are the ones the person was shown and not a
    // new listing. The message counts items, each of which can cover several entries.
    mutationFn: ({ deleted, count }: RecoveryPreview) =>
      recoverAll(source, deleted, `Brought back ${countNoun(count, "deleted item", "deleted items")}`),
    onSuccess: (recoveries, { items }) => finish(deletedOutcomeLines(items, recoveries, name, true)),
    onSettled: () => {
      keeper.changed();
      onSettled();
    },
  });
  const restoreFile = useMutation({
    mutationFn: async ({ file, revision }: FileRestore) => {
      await restoreRevision(source, revision.revisionId, file.path);
      // Reached only when the restore did not throw, whereas `bringBack` reports a change after a
      // failure too.
      keeper.changed();
    },
    onSuccess: (_, { file, revision }) => {
      const words = `Back to its version from ${revisionTime(revision)}.`;
      // Built by hand in the shape of the other outcome lines, so one list can show the result of
      // either action.
      finish([{ key: file.path, name: file.name, words }]);
    },
    onSettled,
  });
  return {
    chosen,
    // Undefined withdraws the choice. Either way, errors and the outcome of the last attempt are
    // cleared, so they do not show up under another revision.
    choose: (revision: HistoryRevision | undefined): void => {
      bringBack.reset();
      restoreFile.reset();
      setOutcome(undefined);
      const oldest = nowNs() - keptNs;
      // Worked out once, at the moment of choosing. A revision from 8 days ago is old, one from 6
      // days ago is not, and neither is one of exactly 7 days, as the comparison is strict.
      setChosen(revision && { revision, isOld: revision.createdAtNs < oldest });
    },
    outcome,
    running: bringBack.isPending ? ("back" as const) : restoreFile.isPending ? ("file" as const) : undefined,
    error: bringBack.error ?? restoreFile.error,
    bringBack: bringBack.mutate,
    restoreFile: restoreFile.mutate,
  };
}

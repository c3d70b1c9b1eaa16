import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { RecoverOutcome } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { previewRecoverAll, recoverAll } from "~/pages/repositories/recovery.ts";
import { filesKeeper } from "~/pages/repositories/sync/files-keeper.ts";
import {
  type DeletedGroup,
  deletedOutcomeLines,
  deletedRecordKey,
  type OutcomeLine,
} from "./deleted-groups.ts";

interface Target {
  /** Of a deletion, or of one item in it. */
  readonly key: string;
  readonly items: readonly DeletedGroup[];
}

interface DeletionRestoreOptions {
  readonly source: RepositorySource;
  /** What the place is called. */
  readonly name: string;
  readonly onSettled: () => void;
}

/** What a person brings back of what was deleted, what that would do, and what came of it. */
export function useDeletionRestore({ source, name, onSettled }: DeletionRestoreOptions) {
  const keeper = filesKeeper(useQueryClient(), source.repository);
  const [target, setTarget] = useState<Target>();
  const [outcome, setOutcome] = useState<readonly OutcomeLine[]>();
  const [done, setDone] = useState<ReadonlySet<string>>(new Set());
  const preview = useMutation({
    mutationFn: ({ items }: Target) => previewRecoverAll(source, entriesOf(items)),
  });
  const restore = useMutation({
    mutationFn: ({ items }: Target) => recoverAll(source, entriesOf(items), messageFor(items)),
    onSuccess: (recoveries, { items }) => {
      const settled = recoveries.filter(
        (one) => ![RecoverOutcome.UNREADY, RecoverOutcome.TOO_DEEP].includes(one.outcome),
      );
      const keys = settled.map(({ record }) => deletedRecordKey(record?.deletedAtNs, record?.nodeId));
      setDone((before) => new Set([...before, ...keys]));
      setOutcome(deletedOutcomeLines(items, recoveries, name, true));
      setTarget(undefined);
    },
    onSettled: () => {
      keeper.changed();
      onSettled();
    },
  });
  return {
    target,
    choose: (next: Target): void => {
      restore.reset();
      setOutcome(undefined);
      setTarget(next);
      preview.mutate(next);
    },
    cancel: () => setTarget(undefined),
    /** What will become of the chosen items, once that is known. */
    expected:
      target && preview.data ? deletedOutcomeLines(target.items, preview.data, name, false) : undefined,
    preview,
    restore,
    outcome,
    /** The keys of what is no longer to be brought back, until the list knows it too. */
    done,
    reset: (): void => {
      setTarget(undefined);
      setOutcome(undefined);
      setDone(new Set());
      preview.reset();
      restore.reset();
    },
  };
}

function entriesOf(items: readonly DeletedGroup[]) {
  return items.flatMap(({ entries }) => entries);
}

function messageFor(items: readonly DeletedGroup[]): string {
  return items.length === 1
    ? `Brought back ${items[0]!.root.path}`
    : `Brought back ${items.length.toLocaleString()} deleted items`;
}

import { useQuery } from "@tanstack/react-query";
import type { DeletedEntry, HistoryRevision, Recovery } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { listDeletedSince, previewRecoverAll } from "~/pages/repositories/recovery.ts";
import {
  cameBack,
  type DeletedGroup,
  deletedRecordKey,
  groupDeletedEntries,
  keyOfDeleted,
} from "./deleted-groups.ts";

export interface RecoveryPreview {
  readonly deleted: readonly DeletedEntry[];
  readonly items: readonly DeletedGroup[];
  readonly recoveries: readonly Recovery[];
  /** How many of the items would come back. */
  readonly count: number;
}

/** What would come back of all that was deleted since a revision; nothing is asked without one. */
export function useRecoveryPreview(source: RepositorySource, revision: HistoryRevision | undefined) {
  const { repository, branchId } = source;
  return useQuery({
    queryKey: queryKeys.recentlyDeleted(repository.repoId, branchId, "since", revision?.revisionId),
    queryFn: async ({ signal }): Promise<RecoveryPreview> => {
      const deleted = await listDeletedSince(source, (revision?.createdAtNs ?? 0n) + 1n, signal);
      const items = groupDeletedEntries(deleted);
      const recoveries = deleted.length > 0 ? await previewRecoverAll(source, deleted, signal) : [];
      const back = new Set(
        recoveries
          .filter(cameBack)
          .map(({ record }) => deletedRecordKey(record?.deletedAtNs, record?.nodeId)),
      );
      const count = items.filter(({ root }) => back.has(keyOfDeleted(root))).length;
      return { deleted, items, recoveries, count };
    },
    enabled: revision !== undefined,
    // It is asked anew each time: others delete and restore meanwhile.
    gcTime: 0,
    staleTime: 0,
    retry: false,
  });
}

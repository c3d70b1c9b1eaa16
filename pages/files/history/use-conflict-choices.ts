/*
 * Loads the conflicts of a file and carries out the choices a person makes about them. After a
 * successful choice the conflicts are loaded again, and what remains decides between a notice to
 * go on and a call of `onResolved`. When a choice is refused because of linked conflicts, it is
 * kept in `linked` with the nodes concerned, for the caller to present.
 */
import { queryOptions, useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { EditOutcome } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { WordedError } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { LinkedConflictError, listConflicts, resolveConflict } from "~/pages/repositories/conflicts.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { parentPath } from "~/pages/repositories/path-names.ts";
import { filesKeeper } from "~/pages/repositories/sync/files-keeper.ts";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";
import { type ConflictChoice, conflictResultText } from "./conflict-choice.ts";

/** A choice that would remove another version with conflicts of its own. */
export interface LinkedChoice {
  readonly choice: ConflictChoice;
  readonly nodeIds: readonly string[];
}

/** The conflicts of all these files. */
export function conflictsQuery(source: RepositorySource, nodeIds: readonly string[]) {
  // The ids enter the key in the order given, so a,b and b,a are cached apart. Whoever invalidates
  // the query has to pass them in the same order.
  return queryOptions({
    queryKey: queryKeys.zmfsConflicts(source.repository.repoId, source.branchId, nodeIds.join(",")),
    // One failed listing fails the whole query, so a partial list is not mistaken for all
    // conflicts.
    queryFn: async ({ signal }) =>
      (await Promise.all(nodeIds.map((nodeId) => listConflicts(source, nodeId, signal)))).flat(),
    retry: false,
  });
}

interface ConflictOptions {
  readonly source: RepositorySource;
  readonly file: FileEntry;
  readonly nodeId: string;
  /** Takes what to tell once nothing is left to choose. */
  readonly onResolved: (message: string) => void;
}

/** The conflicts of a file and the choices about them, one at a time. */
export function useConflictChoices({ source, file, nodeId, onResolved }: ConflictOptions) {
  const cache = useQueryClient();
  const conflicts = useQuery(conflictsQuery(source, [nodeId]));
  const [summary, setSummary] = useState("");
  const [information, setInformation] = useState("");
  const [linked, setLinked] = useState<LinkedChoice>();
  const tellLate = useLateFailure();
  const choose = useMutation({
    mutationFn: async (choice: ConflictChoice) => {
      // A plain choice drops the earlier linked one at once. A choice with `also` leaves it in
      // place, because `onError` still reads its node ids.
      if (!choice.also) setLinked(undefined);
      const { outcome } = await resolveConflict(source, { ...choice, folder: parentPath(file.path) });
      // This outcome comes back as a normal answer. Throwing sends it down the error path, where
      // the conflicts are loaded again.
      if (outcome === EditOutcome.COMMITTED_WITH_CONFLICT)
        throw new WordedError("The file changed again while this was resolved. Choose again.");
    },
    onSuccess: async (_, choice) => {
      setLinked(undefined);
      const result = conflictResultText(choice);
      // A failed refetch does not throw but sets `isError`, and older data may still be present,
      // so the error is tested first. With 2 conflicts and one resolved, 1 is left and
      // `onResolved` is not called.
      const { isError, data = [] } = await conflicts.refetch();
      if (isError) setInformation(`${result}. Refresh to see whether other conflicts remain.`);
      else if (data.length > 0) setInformation(`${result}. Another conflict in this file remains.`);
      else setSummary(result);
      if (!isError && data.length === 0) onResolved(`Resolved the conflict in ${file.name}. ${result}.`);
      // Runs even if the refetch failed, since the choice itself has already gone through.
      filesKeeper(cache, source.repository).changed();
    },
    onError: (error, choice) => {
      if (error instanceof LinkedConflictError) {
        // `also` is removed, so the stored choice is the plain one whichever was sent.
        const { also: _also, ...alone } = choice;
        setLinked({ choice: alone, nodeIds: error.nodeIds });
      }
      // The ids come from the new error or, when a choice with `also` failed for another reason,
      // from the linked choice kept earlier. In other cases there are no further conflicts to
      // refresh.
      const others = error instanceof LinkedConflictError ? error.nodeIds : choice.also && linked?.nodeIds;
      if (others) void cache.invalidateQueries(conflictsQuery(source, others));
      void conflicts.refetch();
      tellLate(`The conflict in ${file.name} wasn’t resolved`, error);
    },
  });
  return { conflicts, choose, summary, information, linked };
}

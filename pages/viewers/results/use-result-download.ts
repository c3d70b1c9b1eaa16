/*
 * Downloads a result's file at the revision that is shown, as a mutation whose progress and
 * failure the caller can display. A run takes the project's branch from the query cache, or
 * fetches it first, then builds a file entry from the path and content id and hands all of it to
 * the downloader.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { PublishedFile } from "~/pages/files/client/revisions/published-file.ts";
import { projectBranchQuery } from "~/pages/files/client/branches.ts";
import { downloadFile } from "~/pages/files/client/downloads.ts";
import { errorText } from "~/pages/files/client/errors.ts";
import { placeholderFileEntry } from "~/pages/files/client/file-entry.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { type ResultPlace, shownFileOf } from "./result-place.ts";
import type { TaskResult } from "./task-results.ts";

/** Saves a result as it is shown; a file that changed meanwhile is refused. */
export function useResultDownload(place: ResultPlace, result: TaskResult, file: PublishedFile | undefined) {
  const cache = useQueryClient();
  const { workspaceId } = place;
  const download = useMutation({
    mutationFn: async ({ contentId, revisionId }: PublishedFile) => {
      const { repositoryId, path } = shownFileOf(place, result);
      const repository = { workspaceId, repoId: repositoryId };
      const { branchId } = await cache.ensureQueryData(projectBranchQuery(repository));
      const entry = placeholderFileEntry(workspaceId, path, contentId);
      return downloadFile({ repository, branchId }, entry, revisionId);
    },
    onSuccess: (hasStarted) => {
      // A download may also end without having started and without an error; then no toast
      // appears.
      if (hasStarted) toast(`Download started for ${result.name}`);
    },
  });
  return {
    run: () => {
      // The ids travel as the mutation's argument, so a file that arrives during the run doesn't
      // change what is saved.
      if (file) download.mutate(file);
    },
    isPending: download.isPending,
    /** Why it couldn't be saved. */
    failure: download.error ? errorText(download.error) : undefined,
  };
}

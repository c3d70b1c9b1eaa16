import { useQuery } from "@tanstack/react-query";
import { isNotFound } from "~/pages/api/errors.ts";
import { fileQuery } from "~/pages/repositories/queries.ts";
import { useFilesKeeper } from "~/pages/repositories/sync/files-keeper.ts";
import { useRepositorySource } from "~/pages/repositories/use-repository-source.ts";

const pendingCheckMs = 1000;

interface OpenFileOptions {
  readonly workspaceId: string;
  readonly repositoryId: string;
  readonly path: string;
  /** Somebody waits for an upload to end before they can go on. */
  readonly isEditing: boolean;
}

/** The file of a tab, kept up to date. */
export function useOpenFile({ workspaceId, repositoryId, path, isEditing }: OpenFileOptions) {
  const { source, error: sourceError, retry: retrySource } = useRepositorySource(workspaceId, repositoryId);
  const file = useQuery({
    ...fileQuery(source, path),
    refetchInterval: ({ state }) => (isEditing && state.data?.pending ? pendingCheckMs : false),
  });
  const keeper = useFilesKeeper(workspaceId, repositoryId);
  const isGone = isNotFound(file.error);
  return {
    source,
    keeper,
    /** As it was last, also when it is gone. */
    file: file.data,
    isGone,
    error: sourceError ?? (isGone ? undefined : file.error),
    retry: () => (sourceError ? retrySource() : void file.refetch()),
    retrying: file.isFetching,
  };
}

import { useQueries } from "@tanstack/react-query";
import { isNotFound } from "~/pages/api/errors.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { fileQuery } from "~/pages/repositories/queries.ts";
import { useRepositorySource } from "~/pages/repositories/use-repository-source.ts";

/** Those files that aren't there any more, whoever deleted them. When that is undone, they are there again. */
export function useDeleted(
  workspaceId: string,
  repositoryId: string,
  files: readonly FileEntry[],
): readonly FileEntry[] {
  const { source } = useRepositorySource(workspaceId, files.length > 0 ? repositoryId : "");
  const queries = files.map(({ path }) => ({ ...fileQuery(source, path), retry: false }));
  const reads = useQueries({ queries });
  return files.filter((_, index) => isNotFound(reads[index]?.error));
}

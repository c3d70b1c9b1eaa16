import { queryOptions } from "@tanstack/react-query";
import { WordedError } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { untilAnswered } from "~/pages/api/repeat.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { fetchBytes, openReadByPath, untilRead } from "~/pages/repositories/open-read.ts";
import { branchSelector } from "~/pages/repositories/selectors.ts";

/** The largest file whose text is shown. */
export const textPreviewLimit = 1024 * 1024;

/** Addresses hold for longer. */
const freshMs = 10 * 60_000;

/** Where the content of a file can be read. */
export function previewUrlQuery(source: RepositorySource, { path, content }: FileEntry) {
  const { repository } = source;
  return queryOptions({
    queryKey: queryKeys.projectPreview(repository.repoId, content?.id, path),
    queryFn: async ({ signal }) =>
      (await openReadByPath(repository, branchSelector(source), path, signal)).downloadUrl,
    staleTime: freshMs,
    ...untilAnswered,
  });
}

export function previewTextQuery(source: RepositorySource, { path, name, content }: FileEntry) {
  const { repository } = source;
  return queryOptions({
    queryKey: queryKeys.projectPreview(repository.repoId, content?.id, `${path}:text`),
    queryFn: async ({ signal }) => {
      const read = await openReadByPath(repository, branchSelector(source), path, signal);
      if (read.length > BigInt(textPreviewLimit) || read.contentId !== content?.id)
        throw new WordedError(`${name} changed.`);
      return (await fetchBytes(read.downloadUrl, path, signal)).text();
    },
    staleTime: freshMs,
    ...untilRead,
  });
}

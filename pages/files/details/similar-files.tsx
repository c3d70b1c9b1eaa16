import { queryOptions, skipToken, useQuery } from "@tanstack/react-query";
import { contextClient } from "~/pages/api/clients/context.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { Repository } from "~/pages/repositories/branches.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { type FileEntry, placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { fileQuery } from "~/pages/repositories/queries.ts";
import { withAbsolutePath } from "~/pages/repositories/search-queries.ts";
import { useRepositorySource } from "~/pages/repositories/use-repository-source.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Skeleton, SkeletonShape } from "~/pages/ui/skeleton.tsx";
import { isIndexingOff } from "~/pages/viewers/misc/file-context-query.ts";
import { FilePreview } from "../pictures/file-preview.tsx";

interface SimilarFilesProps {
  readonly workspaceId: string;
  readonly repositoryId: string;
  readonly path: string;
  readonly onOpen: (path: string) => void;
}

const foundAtOnce = 25;
const freshMs = 60_000;
const placeholders = ["one", "two", "three", "four", "five", "six"];

/** Pictures and videos in the same place that show something like this one. */
export function SimilarFiles({ workspaceId, repositoryId, path, onOpen }: SimilarFilesProps) {
  const { source, error: sourceError } = useRepositorySource(workspaceId, repositoryId);
  const file = useQuery(fileQuery(source, path));
  const repository = { workspaceId, repoId: repositoryId };
  const summary = useQuery(summaryQuery(repository, file.data));
  const similar = useQuery(similarQuery(repository, path, summary.data ?? ""));
  const error = sourceError ?? file.error ?? summary.error ?? similar.error;
  if (isIndexingOff(summary.error) || isIndexingOff(similar.error)) return <Told>Indexing is off.</Told>;
  if (isNotFound(summary.error) || summary.data === "") return <Told>Not indexed yet.</Told>;
  if (error) return <ErrorNotice>{errorText(error)}</ErrorNotice>;
  if (!similar.data)
    return (
      <Skeleton label="Finding similar files" className="grid grid-cols-2 gap-2">
        {placeholders.map((key) => (
          <SkeletonShape key={key} shape="tile" />
        ))}
      </Skeleton>
    );
  if (similar.data.length === 0) return <Told>Nothing similar yet.</Told>;
  return (
    <ul className="grid grid-cols-2 gap-2">
      {similar.data.map((found) => (
        <li key={found.path}>
          <button
            type="button"
            aria-label={found.name}
            title={found.name}
            onClick={() => onOpen(found.path)}
            className="block w-full rounded-lg"
          >
            <FilePreview
              file={found}
              repositoryId={repositoryId}
              fit="cover"
              className="aspect-square w-full"
            />
          </button>
        </li>
      ))}
    </ul>
  );
}

/** What the service says that a file shows; empty when it says nothing. */
function summaryQuery({ workspaceId, repoId: repositoryId }: Repository, file: FileEntry | undefined) {
  const contentId = file?.content?.id ?? "";
  return queryOptions({
    queryKey: queryKeys.fileContext(workspaceId, file?.id, contentId, `summary:${repositoryId}`),
    queryFn: file
      ? async ({ signal }) => {
          const request = { workspaceId, repositoryId, contentId, pageSize: 1 };
          return (await contextClient.getFileContext(request, { signal })).context?.summary ?? "";
        }
      : skipToken,
    retry: false,
  });
}

function similarQuery({ workspaceId, repoId: repositoryId }: Repository, path: string, query: string) {
  return queryOptions({
    queryKey: queryKeys.repositoryMedia(repositoryId, query, `similar:${path}`),
    queryFn: query
      ? async ({ signal }) => {
          const request = { workspaceId, repositoryIds: [repositoryId], query, pageSize: foundAtOnce };
          const { results } = await contextClient.searchRepositoryMedia(request, { signal });
          const paths = results.map((one) => withAbsolutePath(one).path);
          // A video may be among the results several times, once for each moment that fits. It is listed once.
          return results.flatMap(({ contentId }, index) => {
            const found = paths[index]!;
            const isNew = found !== path && paths.indexOf(found) === index;
            return isNew ? [placeholderFileEntry(workspaceId, found, contentId)] : [];
          });
        }
      : skipToken,
    staleTime: freshMs,
    retry: false,
  });
}

function Told({ children }: { readonly children: string }) {
  return <p className="text-sm text-fg-secondary">{children}</p>;
}

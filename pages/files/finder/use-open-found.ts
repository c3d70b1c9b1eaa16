import { type QueryClient, useMutation, useQueryClient } from "@tanstack/react-query";
import type { FileMatch } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { projectBranchQuery } from "~/pages/repositories/branches.ts";
import { type FileEntry, isPlainFolder } from "~/pages/repositories/file-entry.ts";
import { kitOfPath } from "~/pages/repositories/kinds/kit-paths.ts";
import { fetchFileEntry } from "~/pages/repositories/nodes.ts";
import { parentPath } from "~/pages/repositories/path-names.ts";
import type { FinderPlace } from "~/pages/repositories/places.ts";
import { fileQueryKey } from "~/pages/repositories/queries.ts";
import { useFinderNow } from "./finder-context.ts";
import { goneText } from "./use-named-file.ts";

interface Found {
  readonly file: FileEntry;
  readonly repositoryId: string;
}

/**
 * Files, kits and skills open as tabs. A folder shows in its place; one of a kit is shown by the kit. What is gone by now
 * is told beside the other results, and `onGone` hears of it.
 */
export function useOpenFound(places: readonly FinderPlace[], onGone: () => void) {
  const cache = useQueryClient();
  const now = useFinderNow();
  const reading = useMutation({ mutationFn: (found: Found) => readFound(cache, found) });
  const show = (file: FileEntry, repositoryId: string): void => {
    if (!isPlainFolder(file)) {
      now().openTab(file, repositoryId);
      return;
    }
    const kit = kitOfPath(file.path)?.kit;
    const project = places.find((place) => place.repositoryId === repositoryId)?.id;
    now().navigate(kit ? { project, folder: parentPath(kit), file: kit } : { project, folder: file.path });
  };
  const { isPending, variables } = reading;
  return {
    /** The id of the hit that is about to open. */
    opening: isPending ? idOfHit({ repositoryId: variables.repositoryId, path: variables.file.path }) : "",
    open: (file: FileEntry, repositoryId: string): void => {
      now().tell("");
      const onSuccess = (there: FileEntry | undefined): void => {
        // Whoever has gone on to something else meanwhile stays there.
        if (!now().element.current?.checkVisibility()) return;
        if (there) show(there, repositoryId);
        else {
          now().tell(goneText);
          onGone();
        }
      };
      reading.mutate({ file, repositoryId }, { onSuccess });
    },
  };
}

/** What was found, as it is now; nothing when it is gone. */
async function readFound(cache: QueryClient, { file, repositoryId }: Found): Promise<FileEntry | undefined> {
  const repository = { workspaceId: file.workspaceId, repoId: repositoryId };
  try {
    const { branchId } = await cache.fetchQuery(projectBranchQuery(repository));
    // Not by the query of its tab: the news that it is gone would end that without an answer.
    const entry = await fetchFileEntry({ repository, branchId }, file.path);
    cache.setQueryData(fileQueryKey(repository, file.path), entry);
    return entry;
  } catch (error) {
    // Whatever else is wrong, its tab says so, and tries again.
    return isNotFound(error) ? undefined : file;
  }
}

export function idOfHit({ repositoryId, path }: Pick<FileMatch, "repositoryId" | "path">): string {
  return `${repositoryId}:${path}`;
}

import { fileClient } from "~/pages/api/clients/file.ts";
import type { RepositorySource } from "./branches.ts";
import { type FileEntry, toFileEntry } from "./file-entry.ts";
import { resolveNode } from "./nodes.ts";
import { joinPath } from "./path-names.ts";
import { branchSelector } from "./selectors.ts";

/** Where a folder's listing goes on. */
interface PageCursor {
  /** Empty for the first page. */
  readonly token: string;
  /** The folder's id, once it is known. */
  readonly node?: string;
}

export interface DirectoryPage {
  readonly files: readonly FileEntry[];
  readonly nextPageToken: string;
  readonly node: string;
  /** The revision that was read. */
  readonly revision: string;
  /** The ids of files that stand further on, and are here as they came in before that part was read. */
  readonly ahead?: readonly string[];
}

const shownAtOnce = 200;

export const firstDirectoryPage: PageCursor = { token: "" };

export function nextDirectoryPage({ nextPageToken, node }: DirectoryPage): PageCursor | undefined {
  return nextPageToken ? { token: nextPageToken, node } : undefined;
}

/** What came into a folder while its page wasn't loaded yet stands in that page, too. */
export function filesInPages(pages: readonly DirectoryPage[]): readonly FileEntry[] {
  return [...new Map(pages.flatMap(({ files }) => files.map((file) => [file.path, file]))).values()];
}

export async function listDirectoryPage(
  source: RepositorySource,
  path: string,
  cursor: PageCursor,
  /** Names that begin with a dot show too. */
  hidden: boolean,
  signal?: AbortSignal,
): Promise<DirectoryPage> {
  const { repository } = source;
  const node = cursor.node ?? (await resolveNode(source, path, signal)).nodeId;
  const { entries, nextPageToken, selectedRevisionId } = await fileClient.listDirectory(
    {
      repository,
      selector: branchSelector(source),
      directoryNodeId: node,
      pageSize: shownAtOnce,
      pageToken: cursor.token,
    },
    { signal },
  );
  const files = entries
    .filter(({ name }) => hidden || !name.startsWith("."))
    .map((entry) => toFileEntry(repository.workspaceId, joinPath(path, entry.name), entry));
  // A page without anything to show would look like an empty folder.
  if (files.length === 0 && nextPageToken)
    return listDirectoryPage(source, path, { token: nextPageToken, node }, hidden, signal);
  return { files, nextPageToken, node, revision: selectedRevisionId };
}

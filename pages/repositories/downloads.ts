import { listedAtOnce } from "~/packages/agreed/limits.ts";
import { AdmissionState, NodeKind, type ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { fileClient } from "~/pages/api/clients/file.ts";
import { WordedError } from "~/pages/api/errors.ts";
import { dateOf } from "~/pages/base/nanoseconds.ts";
import { shownName } from "~/pages/base/shown-name.ts";
import { allPages } from "./all-pages.ts";
import type { Repository, RepositorySource } from "./branches.ts";
import { type FileEntry, placeholderFileEntry } from "./file-entry.ts";
import { resolveNode } from "./nodes.ts";
import { openReadByPath } from "./open-read.ts";
import { baseName, parentPath } from "./path-names.ts";
import { type OnStart, saveFileToDisk } from "./save-file.ts";
import { branchSelector, type Selector, selectorOf } from "./selectors.ts";
import { changedText, type DownloadInfo } from "./verified-download.ts";
import { downloadZip, uniqueZipName, type ZipItem, zipItemLimit } from "./zip-download.ts";

/** Saves one file. */
export async function downloadFile(
  source: RepositorySource,
  { name, path, content }: FileEntry,
  revisionId = "",
  onStart?: OnStart,
): Promise<boolean> {
  const open = async (): Promise<DownloadInfo> => {
    const selector = selectorOf(source, revisionId);
    const read = await openReadByPath(source.repository, selector, path, undefined, true);
    if (content?.id && content.id !== read.contentId) throw new WordedError(changedText);
    return { url: read.downloadUrl, sizeBytes: read.length, chunks: read.chunks };
  };
  return saveFileToDisk(name, open, onStart);
}

/** Saves one file as it is, and a folder or several files as an archive. */
export async function downloadSelection(
  source: RepositorySource,
  entry: FileEntry,
  paths: readonly string[] = [entry.path],
  onStart?: OnStart,
): Promise<boolean> {
  const isSingle = paths.length === 1;
  if (isSingle && !entry.directory) return downloadFile(source, entry, "", onStart);
  const name = isSingle ? entry.name : baseName(parentPath(paths[0]!));
  return downloadZip(`${name || "Files"}.zip`, () => itemsOf(source, paths), onStart);
}

interface RevisionFile {
  readonly repository: Repository;
  /** Empty for the file as it is now, of which the branch must be known. */
  readonly revisionId: string;
  readonly branchId?: string;
  readonly path: string;
}

/** Saves files as they once were. */
export async function downloadRevisions(
  files: readonly RevisionFile[],
  name: string,
  onStart?: OnStart,
): Promise<boolean> {
  const [first] = files;
  if (first && files.length === 1) {
    const { repository, revisionId, branchId = "", path } = first;
    const entry = placeholderFileEntry(repository.workspaceId, path);
    return downloadFile({ repository, branchId }, entry, revisionId, onStart);
  }
  const items = async (): Promise<readonly ZipItem[]> => {
    const taken = new Set<string>();
    const found = await Promise.all(
      files.map(async ({ repository, revisionId, branchId = "", path }) => {
        const source = { repository, branchId };
        const node = await resolveNode(source, path, undefined, revisionId);
        return { repository, selector: selectorOf(source, revisionId), node };
      }),
    );
    return found
      .filter(({ node }) => isReady(node))
      .map(({ repository, selector, node }) =>
        zipItemOfNode(repository, selector, node, uniqueZipName(taken, node.name)),
      );
  };
  return downloadZip(`${name}.zip`, items, onStart);
}

/** All that the paths hold, as of one revision, however the files change meanwhile. */
async function itemsOf(source: RepositorySource, paths: readonly string[]): Promise<readonly ZipItem[]> {
  const { repository } = source;
  const [firstPath = "", ...otherPaths] = paths;
  const first = await fileClient.resolvePath({
    repository,
    selector: branchSelector(source),
    path: firstPath,
  });
  if (!first.entry) throw new Error("The service answered without a file.");
  const revisionId = first.selectedRevisionId;
  const selector = selectorOf(source, revisionId);
  const others = await Promise.all(
    otherPaths.map((path) => resolveNode(source, path, undefined, revisionId)),
  );

  const items: ZipItem[] = [];
  const add = (item: ZipItem): void => {
    if (items.length >= zipItemLimit)
      throw new WordedError("That’s too many files to download at once. Download fewer at a time.");
    items.push(item);
  };
  const taken = new Set<string>();
  let level = [first.entry, ...others].map((node) => ({ node, name: uniqueZipName(taken, node.name) }));
  while (level.length > 0) {
    const next: typeof level = [];
    for (const { node, name } of level) {
      if (node.kind === NodeKind.DIRECTORY) {
        add({ name: `${name}/`, sizeBytes: 0n });
        for (const child of await childrenOf(repository, selector, node.nodeId))
          if (!shownName(child.name).startsWith("."))
            next.push({ node: child, name: uniqueZipName(taken, child.name, `${name}/`) });
      } else if (isReady(node)) add(zipItemOfNode(repository, selector, node, name));
    }
    level = next;
  }
  return items;
}

async function childrenOf(
  repository: Repository,
  selector: Selector,
  directoryNodeId: string,
): Promise<readonly ZmfsNode[]> {
  return allPages(
    (pageToken) =>
      fileClient.listDirectory({ repository, selector, directoryNodeId, pageSize: listedAtOnce, pageToken }),
    ({ entries }) => entries,
  );
}

function isReady({ selection }: ZmfsNode): boolean {
  return selection?.state === AdmissionState.READY;
}

function zipItemOfNode(
  repository: Repository,
  selector: Selector,
  { nodeId, mtimeNs, selection }: ZmfsNode,
  name: string,
): ZipItem {
  return {
    name,
    sizeBytes: selection?.length ?? 0n,
    mtime: dateOf(mtimeNs),
    open: async (): Promise<DownloadInfo> => {
      const read = await fileClient.openRead({ repository, selector, nodeId, download: true });
      return { url: read.downloadUrl, sizeBytes: read.length, chunks: read.chunks };
    },
  };
}

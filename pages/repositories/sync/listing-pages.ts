import type { ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { DirectoryPage } from "../directory.ts";
import { rawEntryOf, toFileEntry } from "../file-entry.ts";
import type { FilesRead } from "../files-read.ts";
import { joinPath } from "../path-names.ts";
import type { ChangedNodes } from "./touched-files.ts";

interface Listing extends Pick<FilesRead, "path" | "hidden"> {
  readonly workspaceId: string;
  /** It was read after the changes, so that it lacks only what stands beyond the pages that it has. */
  readonly isNew: boolean;
}

/** Puts changes into the pages of a folder, of which there may be hundreds, as if they had been read again. */
export function changedPages(
  pages: readonly DirectoryPage[],
  nodes: ChangedNodes,
  { workspaceId, path, hidden, isNew }: Listing,
): readonly DirectoryPage[] {
  const [first] = pages;
  const hasMore = Boolean(pages.at(-1)?.nextPageToken);
  if (!first || (isNew && !hasMore)) return pages;
  const isHere = (node: ZmfsNode | "gone" | undefined): node is ZmfsNode =>
    typeof node === "object" && node.parentNodeId === first.node && (hidden || !node.name.startsWith("."));
  const entryOf = (node: ZmfsNode) => toFileEntry(workspaceId, joinPath(path, node.name), node);
  const listed = new Set<string>();
  const changed = pages.map((page) => {
    const files = page.files.flatMap((file) => {
      const id = rawEntryOf(file)?.nodeId ?? "";
      const node = nodes.get(id);
      if (!node) return [file];
      listed.add(id);
      if (isNew) return [file];
      return isHere(node) ? [entryOf(node)] : [];
    });
    return { ...page, files };
  });
  const added = [...nodes.values()].filter(isHere).filter(({ nodeId }) => !listed.has(nodeId));
  if (added.length === 0 && (isNew || listed.size === 0)) return pages;
  // Where it stands doesn't matter: whoever shows the files puts them in order.
  const [start, ...rest] = changed;
  const files = [...start!.files, ...added.map(entryOf)];
  const ahead = hasMore ? [...(first.ahead ?? []), ...added.map(({ nodeId }) => nodeId)] : [];
  return [{ ...start!, files, ahead }, ...rest];
}

import type { Cloud } from "../cloud.ts";
import type { NodeRecord, RepositoryRecord, RevisionRecord } from "../records.ts";
import { changesBetween } from "./edits.ts";
import { commit } from "./repositories.ts";
import { childNamed, freeName, pathOf, type Tree, treeAt } from "./tree.ts";

const keptMs = 7 * 24 * 60 * 60_000;
const deepest = 256;

interface Deleted {
  readonly node: NodeRecord;
  /** Where it was, without a leading "/". */
  readonly path: string;
  readonly revision: RevisionRecord;
}

export interface Recovered {
  readonly outcome: "restored" | "merged" | "present" | "ended" | "unready" | "too_deep" | "renamed";
  readonly path: string;
}

/** What was deleted in the last 7 days and hasn't come back, the newest first. */
export function deletedIn(cloud: Cloud, repository: RepositoryRecord, since: number): readonly Deleted[] {
  const head = treeAt(repository);
  const earliest = Math.max(since, cloud.now() - keptMs);
  return repository.revisions
    .map((revision, index) => ({ revision, index }))
    .toReversed()
    .flatMap(({ revision, index }) => {
      const removed = Object.entries(revision.changes).filter(([id, node]) => !node && !head.has(id));
      if (revision.createdAt < earliest || removed.length === 0) return [];
      const tree = treeAt(repository, index - 1);
      return removed.flatMap(([id]) => {
        const node = tree.get(id);
        return node ? [{ node, path: pathOf(tree, node), revision }] : [];
      });
    });
}

/** Brings deleted files back into their folders; nothing that is there now is replaced. */
export function recover(
  cloud: Cloud,
  repository: RepositoryRecord,
  records: readonly { readonly nodeId: string; readonly deletedAt: number }[],
  commitAs?: { readonly personId: string; readonly message: string },
): readonly Recovered[] {
  const before = treeAt(repository);
  const tree = new Map(before);
  const deleted = deletedIn(cloud, repository, 0);
  /** Folders that were merged into one of the same name, by their old id. */
  const merged = new Map<string, string>();
  const recoveries = records.map(({ nodeId, deletedAt }): Recovered => {
    const present = tree.get(nodeId);
    if (present) return { outcome: "present", path: pathOf(tree, present) };
    const found = deleted.find((one) => one.node.id === nodeId && one.revision.createdAt === deletedAt);
    if (!found) return { outcome: "ended", path: "" };
    const { node, path } = found;
    if (path.split("/").length > deepest) return { outcome: "too_deep", path };
    if (node.admissionId && cloud.state.admissions[node.admissionId]?.state !== "ready")
      return { outcome: "unready", path };

    const parentId = reviveFolders(tree, deleted, merged, node.parentId) ?? repository.rootId;
    const taken = childNamed(tree, parentId, node.name);
    if (taken?.kind === "directory" && node.kind === "directory") {
      merged.set(node.id, taken.id);
      return { outcome: "merged", path: pathOf(tree, taken) };
    }
    const back = { ...node, parentId, name: freeName(tree, parentId, node.name) };
    tree.set(back.id, back);
    return { outcome: taken ? "renamed" : "restored", path: pathOf(tree, back) };
  });
  if (commitAs) commit(cloud, repository, commitAs.personId, commitAs.message, changesBetween(before, tree));
  return recoveries;
}

/** The folder a deleted item lay in, brought back as well when it is gone. */
function reviveFolders(
  tree: Map<string, NodeRecord>,
  deleted: readonly Deleted[],
  merged: ReadonlyMap<string, string>,
  folderId: string,
): string | undefined {
  const id = merged.get(folderId) ?? folderId;
  if ((tree as Tree).has(id)) return id;
  const folder = deleted.find((one) => one.node.id === id)?.node;
  const parentId = folder && reviveFolders(tree, deleted, merged, folder.parentId);
  if (!folder || !parentId) return undefined;
  const taken = childNamed(tree, parentId, folder.name);
  if (taken?.kind === "directory") return taken.id;
  tree.set(id, { ...folder, parentId, name: freeName(tree, parentId, folder.name) });
  return id;
}

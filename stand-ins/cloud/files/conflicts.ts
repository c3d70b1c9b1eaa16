import { Code } from "@connectrpc/connect";
import type { ConflictResolution } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import type { Cloud } from "../cloud.ts";
import type { ConflictRecord, NodeRecord, RepositoryRecord } from "../records.ts";
import { refusal } from "../refusal.ts";
import { changesBetween, checkName } from "./edits.ts";
import { announce, commit, fileId } from "./repositories.ts";
import { childNamed, type Tree, treeAt, withDescendants } from "./tree.ts";

/** The versions of a conflict. The first is the file as it is now, which may have been saved again since. */
export function alternativesOf(
  tree: Tree,
  { nodeId, alternatives: [first, ...others] }: ConflictRecord,
): readonly (NodeRecord | null)[] {
  return [tree.get(nodeId) ?? first ?? null, ...others];
}

/**
 * Keeps the chosen version of each conflict, all in one revision or none. What nobody chose goes into the history, so
 * that it can still be brought back.
 */
export function resolveConflicts(
  cloud: Cloud,
  repository: RepositoryRecord,
  personId: string,
  message: string,
  resolutions: readonly ConflictResolution[],
): void {
  const before = treeAt(repository);
  const tree = new Map(before);
  const resolvedIds = new Set(resolutions.map((one) => one.conflictId));
  const setAside: NodeRecord[] = [];
  for (const { conflictId, chooseAlternative, keepBoth } of resolutions) {
    const conflict = repository.conflicts.find((one) => one.id === conflictId);
    const alternatives = conflict ? alternativesOf(before, conflict) : [];
    const chosen = alternatives[chooseAlternative];
    if (!conflict || chosen === undefined)
      throw refusal(Code.NotFound, "Someone else resolved this conflict.");
    if (
      !chosen &&
      repository.conflicts.some((one) => one.nodeId === conflict.nodeId && !resolvedIds.has(one.id))
    )
      throw refusal(Code.FailedPrecondition, "CONTENT_CONFLICT: the file has other conflicts");

    if (chosen) {
      // The file may have been renamed since, so only its content comes from the chosen version.
      const current = tree.get(chosen.id) ?? chosen;
      const taken = childNamed(tree, current.parentId, current.name);
      if (taken && taken.id !== chosen.id)
        throw refusal(Code.AlreadyExists, `${current.name} exists already.`);
      tree.set(chosen.id, { ...current, admissionId: chosen.admissionId, mtimeNs: chosen.mtimeNs });
    } else {
      const node = tree.get(conflict.nodeId);
      for (const one of node ? withDescendants(tree, node) : []) tree.delete(one.id);
    }
    const copied = keepBoth && alternatives[keepBoth.alternative];
    if (copied) {
      checkName(tree, copied.parentId, keepBoth.name);
      const id = fileId();
      tree.set(id, { ...copied, id, name: keepBoth.name });
    }
    // The first version has been a revision already.
    for (const one of alternatives.slice(1)) if (one && one !== chosen && one !== copied) setAside.push(one);
  }
  const nodeIds = repository.conflicts.filter((one) => resolvedIds.has(one.id)).map((one) => one.nodeId);
  repository.conflicts = repository.conflicts.filter((one) => !resolvedIds.has(one.id));
  for (const one of setAside) {
    const current = before.get(one.id) ?? one;
    const changes = { [one.id]: { ...current, admissionId: one.admissionId, mtimeNs: one.mtimeNs } };
    commit(cloud, repository, personId, `Set aside the other version of ${current.name}`, changes);
  }
  commit(cloud, repository, personId, message, changesBetween(treeAt(repository), tree));
  announce(
    cloud,
    repository,
    nodeIds.map((nodeId) => ({ kind: "ConflictResolved", nodeId, revisionId: "" })),
  );
}

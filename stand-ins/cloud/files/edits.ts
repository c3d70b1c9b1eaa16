import { Code } from "@connectrpc/connect";
import { composedName } from "~/packages/agreed/composed-name.ts";
import { longestFileNameBytes } from "~/packages/agreed/limits.ts";
import type { Edit, NodeRef } from "~/packages/api/gen/zumo/zmfs/v1/edit_pb.ts";
import type { ContentManifest } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { Cloud } from "../cloud.ts";
import type { ConflictRecord, NodeRecord, RepositoryRecord } from "../records.ts";
import { refusal } from "../refusal.ts";
import { admit, hasChunk } from "./contents.ts";
import { announce, commit, fileId } from "./repositories.ts";
import { childNamed, type Tree, treeAt, withDescendants } from "./tree.ts";

export interface EditsResult {
  readonly outcome: "committed" | "conflict" | "no_change";
  readonly admissionIds: readonly string[];
}

type Content =
  | { readonly case: "uploadId"; readonly value: string }
  | { readonly case: "manifest"; readonly value: ContentManifest }
  | { readonly case: undefined; readonly value?: undefined };

/** Applies a batch of edits as one revision. When one of them can't be applied, none is. */
export function applyEdits(
  cloud: Cloud,
  repository: RepositoryRecord,
  personId: string,
  message: string,
  edits: readonly Edit[],
): EditsResult {
  const before = treeAt(repository);
  const tree = new Map(before);
  const created: string[] = [];
  const admissionIds: string[] = [];
  const conflicts: ConflictRecord[] = [];

  const nodeOf = (ref: NodeRef | undefined): NodeRecord => {
    const id = ref?.ref.case === "createdIndex" ? created[ref.ref.value] : ref?.ref.value;
    const node = tree.get(id ?? "");
    if (!node) throw refusal(Code.NotFound, "This file or folder is no longer here.");
    return node;
  };
  const folderOf = (ref: NodeRef | undefined): NodeRecord => {
    const folder = nodeOf(ref);
    if (folder.kind !== "directory")
      throw refusal(Code.FailedPrecondition, `${folder.name} is not a folder.`);
    return folder;
  };
  const create = (kind: NodeRecord["kind"], parent: NodeRef | undefined, name: string, mtimeNs: bigint) => {
    const parentId = folderOf(parent).id;
    checkName(tree, parentId, name);
    const node: NodeRecord = {
      id: fileId(),
      parentId,
      kind,
      name: composedName(name),
      mtimeNs: String(mtimeNs),
      admissionId: "",
    };
    tree.set(node.id, node);
    return node.id;
  };

  for (const { edit } of edits) {
    let createdId = "";
    switch (edit.case) {
      case "createDirectory":
        createdId = create("directory", edit.value.parent, edit.value.name, edit.value.mtimeNs);
        break;
      case "createFile":
        createdId = create("file", edit.value.parent, edit.value.name, edit.value.mtimeNs);
        break;
      case "writeFile": {
        const { node: ref, content, mtimeNs, observedAdmissionId } = edit.value;
        const node = nodeOf(ref);
        if (node.kind !== "file") throw refusal(Code.FailedPrecondition, `${node.name} is a folder.`);
        const admissionId = readyAdmission(cloud, repository, content);
        admissionIds.push(admissionId);
        const next = { ...node, admissionId, mtimeNs: String(mtimeNs) };
        if (node.admissionId === observedAdmissionId) tree.set(node.id, next);
        else conflicts.push(conflictOf(repository, node, next, "content"));
        break;
      }
      case "move": {
        const { node: ref, fromParentId, fromName, toParent, toName } = edit.value;
        const node = nodeOf(ref);
        const parent = folderOf(toParent);
        if (node.id === repository.rootId) throw refusal(Code.InvalidArgument, "This folder can’t be moved.");
        if (node.parentId !== fromParentId || node.name !== fromName)
          throw refusal(
            Code.FailedPrecondition,
            `${node.name} was moved meanwhile. Look again and try once more.`,
          );
        if (withDescendants(tree, node).includes(parent))
          throw refusal(Code.FailedPrecondition, "A folder can’t be moved into itself.");
        if (childNamed(tree, parent.id, toName) !== node) checkName(tree, parent.id, toName);
        tree.set(node.id, { ...node, parentId: parent.id, name: composedName(toName) });
        break;
      }
      case "delete": {
        const { nodeId, expectedAdmissionId, recursive } = edit.value;
        const node = nodeOf({ $typeName: "zumo.zmfs.v1.NodeRef", ref: { case: "nodeId", value: nodeId } });
        const removed = withDescendants(tree, node);
        if (node.id === repository.rootId)
          throw refusal(Code.InvalidArgument, "This folder can’t be deleted.");
        if (removed.length > 1 && !recursive)
          throw refusal(Code.FailedPrecondition, `${node.name} still holds files.`);
        if (node.admissionId === expectedAdmissionId) for (const one of removed) tree.delete(one.id);
        else conflicts.push(conflictOf(repository, node, null, "delete_edit"));
        break;
      }
      case undefined:
        throw refusal(Code.InvalidArgument, "This change isn’t known. Update Zumo and try again.");
      default:
        edit satisfies never;
    }
    created.push(createdId);
  }

  const changes = changesBetween(before, tree);
  commit(cloud, repository, personId, message, changes);
  keepConflicts(cloud, repository, conflicts);
  const outcome =
    conflicts.length > 0 ? "conflict" : Object.keys(changes).length > 0 ? "committed" : "no_change";
  return { outcome, admissionIds };
}

export function changesBetween(before: Tree, after: Tree): Record<string, NodeRecord | null> {
  const changed = [...after].filter(([id, node]) => before.get(id) !== node);
  const removed = [...before.keys()].filter((id) => !after.has(id)).map((id) => [id, null] as const);
  return Object.fromEntries([...changed, ...removed]);
}

export function checkName(tree: Tree, parentId: string, name: string): void {
  if (
    name === "" ||
    name === "." ||
    name === ".." ||
    /[/\0]/.test(name) ||
    Buffer.byteLength(name) > longestFileNameBytes
  )
    throw refusal(Code.InvalidArgument, "This name can’t be used for a file.");
  if (childNamed(tree, parentId, name)) throw refusal(Code.AlreadyExists, `${name} exists already.`);
}

/** The admission of a content whose bytes have all arrived. */
export function readyAdmission(cloud: Cloud, repository: RepositoryRecord, content: Content): string {
  const admission =
    content.case === "uploadId"
      ? cloud.state.admissions[content.value]
      : admit(cloud, repository, content.value);
  if (!admission || admission.repositoryId !== repository.id || admission.state === "cancelled")
    throw refusal(Code.NotFound, "This upload has ended. Try again.");
  const missing = admission.chunks.flatMap(({ digest }, index) => (hasChunk(cloud, digest) ? [] : [index]));
  if (missing.length > 0)
    throw refusal(
      Code.FailedPrecondition,
      `UPLOAD_INCOMPLETE: upload=${admission.id} parts=${missing.join(",")}`,
    );
  admission.state = "ready";
  return admission.id;
}

/** Both versions of a node; those of an earlier conflict stay with them. */
function conflictOf(
  repository: RepositoryRecord,
  shown: NodeRecord,
  other: NodeRecord | null,
  kind: ConflictRecord["kind"],
): ConflictRecord {
  const known = repository.conflicts.find((one) => one.nodeId === shown.id && one.kind === kind);
  return {
    id: known?.id ?? fileId(),
    nodeId: shown.id,
    kind,
    alternatives: [shown, ...(known?.alternatives.slice(1) ?? []), other],
  };
}

function keepConflicts(
  cloud: Cloud,
  repository: RepositoryRecord,
  conflicts: readonly ConflictRecord[],
): void {
  if (conflicts.length === 0) return;
  const ids = new Set(conflicts.map((one) => one.id));
  repository.conflicts = [...repository.conflicts.filter((one) => !ids.has(one.id)), ...conflicts];
  announce(
    cloud,
    repository,
    conflicts.map(({ nodeId }) => ({ kind: "ConflictCreated", nodeId, revisionId: "" })),
  );
}

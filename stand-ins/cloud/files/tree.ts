/*
 * Rebuilds the nodes of a repository by replaying the changes of its revisions, and answers
 * questions about names, paths and descendants on the result. Trees are flat maps, and the
 * hierarchy lies only in each node's `parentId`. The newest tree is remembered per repository, so
 * that a commit costs only its own changes.
 */
import { composedName } from "~/packages/agreed/composed-name.ts";
import type { NodeRecord, RepositoryRecord } from "../records.ts";

/** The nodes of a repository at one revision, by id. */
export type Tree = ReadonlyMap<string, NodeRecord>;

/**
 * Held weakly, so a dropped repository takes its remembered tree along.
 */
const heads = new WeakMap<RepositoryRecord, { readonly revisions: number; readonly tree: Tree }>();

/** The tree at a revision, counted from 0; the newest without one. */
export function treeAt(repository: RepositoryRecord, index = repository.revisions.length - 1): Tree {
  const revisions = index + 1;
  const known = heads.get(repository);
  if (known?.revisions === revisions) return known.tree;
  // Replay can only go forward. With a tree of 5 revisions known, asking for index 6 replays the
  // last two of 7; asking for index 2 starts from nothing.
  const usable = known && known.revisions < revisions ? known : { revisions: 0, tree: new Map() };
  // A copy, since the remembered tree may still be in the hands of earlier callers.
  const tree = new Map<string, NodeRecord>(usable.tree);
  for (const { changes } of repository.revisions.slice(usable.revisions, revisions))
    for (const [id, node] of Object.entries(changes))
      if (node) tree.set(id, node);
      else tree.delete(id);
  // Older trees aren't remembered, or they would push out the newest.
  if (revisions === repository.revisions.length) heads.set(repository, { revisions, tree });
  return tree;
}

export function childrenOf(tree: Tree, parentId: string): readonly NodeRecord[] {
  return [...tree.values()].filter((node) => node.parentId === parentId);
}

export function byName(one: NodeRecord, other: NodeRecord): number {
  return one.name.localeCompare(other.name, "en", { numeric: true });
}

export function childNamed(tree: Tree, parentId: string, name: string): NodeRecord | undefined {
  const wanted = composedName(name);
  for (const node of tree.values())
    if (node.parentId === parentId && composedName(node.name) === wanted) return node;
  return undefined;
}

export function nodeAtPath(tree: Tree, rootId: string, path: string): NodeRecord | undefined {
  let node = tree.get(rootId);
  // Empty parts are skipped, so "/a//b" finds the same as "a/b"; one missing name leaves undefined
  // to the end.
  for (const name of path.split("/")) if (name && node) node = childNamed(tree, node.id, name);
  return node;
}

/** From the root, without a leading "/". */
export function pathOf(tree: Tree, node: NodeRecord): string {
  const parent = tree.get(node.parentId);
  // The root has no parent id, so its name stays out of the path.
  return parent?.parentId ? `${pathOf(tree, parent)}/${node.name}` : node.name;
}

/** A node and everything under it, parents first. */
export function withDescendants(tree: Tree, node: NodeRecord): readonly NodeRecord[] {
  const children = new Map<string, NodeRecord[]>();
  for (const one of tree.values()) {
    const siblings = children.get(one.parentId);
    if (siblings) siblings.push(one);
    else children.set(one.parentId, [one]);
  }
  const found = [node];
  // Grows while it is read.
  for (const { id } of found) for (const child of children.get(id) ?? []) found.push(child);
  return found;
}

/** The name itself, or with a number put before its extension when it is taken. */
export function freeName(tree: Tree, parentId: string, name: string): string {
  const dot = name.lastIndexOf(".");
  // A dot at the very start isn't an extension: ".env" becomes ".env 2", while "a.tar.gz" becomes
  // "a.tar 2.gz".
  const [base, extension] = dot > 0 ? [name.slice(0, dot), name.slice(dot)] : [name, ""];
  let free = name;
  for (let number = 2; childNamed(tree, parentId, free); number += 1) free = `${base} ${number}${extension}`;
  return free;
}

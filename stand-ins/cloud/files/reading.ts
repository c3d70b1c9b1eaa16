/*
 * Resolves a read selector to one revision of a repository, so that the tree, index and id handed
 * back belong together. The selector becomes an index first, and the tree is then built for just
 * that index; nodes are looked up in the result, not in the repository.
 */
import { Code } from "@connectrpc/connect";
import type { ReadSelector } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { NodeRecord, RepositoryRecord } from "../records.ts";
import { refusal } from "../refusal.ts";
import { type Tree, treeAt } from "./tree.ts";

interface Reading {
  readonly tree: Tree;
  readonly index: number;
  readonly revisionId: string;
}

/** The tree that a selector asks for: at a fixed revision, or at the branch's newest. */
export function read(repository: RepositoryRecord, selector: ReadSelector | undefined): Reading {
  const index = indexOf(repository, selector);
  return { tree: treeAt(repository, index), index, revisionId: repository.revisions[index]!.id };
}

export function nodeIn({ tree }: Reading, nodeId: string): NodeRecord {
  const node = tree.get(nodeId);
  if (!node) throw refusal(Code.NotFound, "This file is no longer available.");
  return node;
}

function indexOf(repository: RepositoryRecord, selector: ReadSelector | undefined): number {
  if (selector?.at.case !== "revisionId") {
    // No selector, or an empty value, means the newest revision; a value given here must be the
    // repository's own branch id. The last index is valid because openRepository commits a first
    // revision at once.
    if (selector?.at.value && selector.at.value !== repository.branchId)
      throw refusal(Code.NotFound, "These files are no longer available.");
    return repository.revisions.length - 1;
  }
  const { value } = selector.at;
  const index = repository.revisions.findIndex((one) => one.id === value);
  // The app tells a lost revision by exactly this text.
  if (index < 0) throw refusal(Code.NotFound, "NOT_FOUND: not found: revision");
  return index;
}

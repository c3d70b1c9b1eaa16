/*
 * Serves a repository's past: its revisions, the difference between two of them, its deleted nodes
 * and its conflicts. Each method first resolves the repository through repositoryFor, and those
 * that recover or resolve, the preview included, ask for "writer" there. Listings build their full
 * result, cut it with pageOf by a key taken from each item, and only then turn that page into
 * messages. Methods that change files do their work in a callback passed to once, together with
 * the repository's id and the request.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { ConflictKind, EditOutcome, RecoverOutcome } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import {
  type DeletedRecord,
  RecoverResponseSchema,
  type RecoverySchema,
  ResolveConflictsResponseSchema,
  type VersionService,
} from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import type { Cloud } from "../cloud.ts";
import { alternativesOf, resolveConflicts } from "../files/conflicts.ts";
import { deletedIn, recover, type Recovered } from "../files/deleted.ts";
import { nodeMessage } from "../files/messages.ts";
import { read } from "../files/reading.ts";
import { nanoseconds, repositoryFor } from "../files/repositories.ts";
import { once } from "../files/retries.ts";
import { treeAt } from "../files/tree.ts";
import { pageOf } from "../paging.ts";
import { refusal } from "../refusal.ts";

/**
 * Keyed by the outcome words that recover gives back; recoveriesOf looks them up here, so a new
 * outcome needs an entry.
 */
const recoverOutcomes = {
  restored: RecoverOutcome.RESTORED,
  merged: RecoverOutcome.MERGED,
  present: RecoverOutcome.PRESENT,
  ended: RecoverOutcome.ENDED,
  unready: RecoverOutcome.UNREADY,
  too_deep: RecoverOutcome.TOO_DEEP,
  renamed: RecoverOutcome.RENAMED,
} as const;

const conflictKinds = { content: ConflictKind.CONTENT, delete_edit: ConflictKind.DELETE_EDIT } as const;

export function versionService(cloud: Cloud): ServiceImpl<typeof VersionService> {
  return {
    listHistory({ repository: ref, selector, pageSize, pageToken, nodeId }, context) {
      const { repository } = repositoryFor(cloud, context, ref);
      const { index } = read(repository, selector);
      // Parents are paired before filtering, so a parent is the revision just before in the whole
      // history, not the one listed before. With revisions A, B, C, the selector at B and a node
      // changed only in B, the answer is B with parent A. The first revision reads index -1, which
      // is undefined, and so has no parent. Reversing last puts the newest first.
      const listed = repository.revisions
        .slice(0, index + 1)
        .map((revision, at) => ({ revision, parent: repository.revisions[at - 1] }))
        .filter(({ revision }) => !nodeId || revision.changes[nodeId])
        .toReversed();
      // A page size of 0 becomes 20 here; the other listings hand theirs to pageOf as it comes.
      const { page, nextPageToken } = pageOf(
        listed,
        pageSize || 20,
        pageToken,
        ({ revision }) => revision.id,
      );
      return {
        revisions: page.map(({ revision, parent }) => ({
          revisionId: revision.id,
          message: revision.message,
          createdAtNs: BigInt(nanoseconds(revision.createdAt)),
          parentRevisionId: parent?.id,
          authorId: revision.authorId,
        })),
        nextPageToken,
      };
    },

    diff({ repository: ref, fromRevisionId, toRevisionId, pageSize, pageToken }, context) {
      const { repository } = repositoryFor(cloud, context, ref);
      if (!fromRevisionId || !toRevisionId)
        throw refusal(Code.InvalidArgument, "Name the two versions to compare.");
      const treeOf = (value: string) =>
        read(repository, {
          $typeName: "zumo.zmfs.v1.ReadSelector",
          at: { case: "revisionId", value },
        }).tree;
      const [before, after] = [treeOf(fromRevisionId), treeOf(toRevisionId)];
      // Nodes are compared by identity, not by content: a node that didn't change has to be the
      // same object in both trees, or it is listed as a change. The Set keeps an id that is in
      // both trees from appearing twice.
      const nodeIds = [...new Set([...before.keys(), ...after.keys()])].filter(
        (id) => before.get(id) !== after.get(id),
      );
      const { page, nextPageToken } = pageOf(nodeIds, pageSize, pageToken, (id) => id);
      return {
        changes: page.map((nodeId) => {
          // A node that was added has no before, and one that was removed has no after; the
          // missing side stays undefined.
          const [old, current] = [before.get(nodeId), after.get(nodeId)];
          return {
            nodeId,
            before: old && nodeMessage(cloud, old),
            after: current && nodeMessage(cloud, current),
          };
        }),
        nextPageToken,
      };
    },

    listBranches({ repository: ref }, context) {
      const { repository } = repositoryFor(cloud, context, ref);
      const { branchId, revisions } = repository;
      // There is just one branch, so it is also the default. Its head is the last revision, or
      // undefined while there are none.
      return {
        branches: [{ branchId, name: "main", headRevisionId: revisions.at(-1)?.id }],
        defaultBranchId: branchId,
      };
    },

    listDeleted({ repository: ref, sinceNs, pageSize, pageToken }, context) {
      const { repository } = repositoryFor(cloud, context, ref);
      // Revisions are told apart by the millisecond, so that "just after" one leaves it out.
      const since = Number(((sinceNs ?? 0n) + 999_999n) / 1_000_000n);
      // The bound was rounded up to whole milliseconds: 2_000_000n gives 2, while 2_000_001n gives
      // 3 and so passes over a revision made at 2. Without sinceNs it is 0.
      const deleted = deletedIn(cloud, repository, since);
      // The key joins both ids, because two nodes deleted in one revision would share the
      // revision's id.
      const { page, nextPageToken } = pageOf(
        deleted,
        pageSize,
        pageToken,
        ({ node, revision }) => `${revision.id}.${node.id}`,
      );
      return {
        entries: page.map(({ node, path, revision }) => ({
          deletedAtNs: BigInt(nanoseconds(revision.createdAt)),
          entry: nodeMessage(cloud, node),
          path,
          revisionId: revision.id,
          actorId: revision.authorId,
        })),
        nextPageToken,
      };
    },

    previewRecover({ repository: ref, records }, context) {
      const { repository } = repositoryFor(cloud, context, ref, "writer");
      // Inside these methods recover means the imported function, as a shorthand method doesn't
      // bring its own name into scope. The preview passes no person or message, unlike the real
      // call below.
      return { recoveries: recoveriesOf(records, recover(cloud, repository, records.map(deletedNode))) };
    },

    recover({ repository: ref, request, records, message }, context) {
      const { repository, caller } = repositoryFor(cloud, context, ref, "writer");
      return once(cloud, RecoverResponseSchema, repository.id, request, () => {
        const personId = caller.person.id;
        const recovered = recover(cloud, repository, records.map(deletedNode), { personId, message });
        return { recoveries: recoveriesOf(records, recovered) };
      });
    },

    getConflicts({ repository: ref, nodeId, pageSize, pageToken }, context) {
      const { repository } = repositoryFor(cloud, context, ref);
      const tree = treeAt(repository);
      const own = repository.conflicts.filter((one) => !nodeId || one.nodeId === nodeId);
      const { page, nextPageToken } = pageOf(own, pageSize, pageToken, (one) => one.id);
      // An alternative without a node stays in the list as an empty one, so the positions still
      // match those from alternativesOf.
      return {
        conflicts: page.map((conflict) => ({
          conflictId: conflict.id,
          nodeId: conflict.nodeId,
          kind: conflictKinds[conflict.kind],
          projected: 0,
          alternatives: alternativesOf(tree, conflict).map((node) => ({
            node: node ? nodeMessage(cloud, node) : undefined,
          })),
        })),
        nextPageToken,
      };
    },

    resolveConflicts({ repository: ref, request, resolutions, message }, context) {
      const { repository, caller } = repositoryFor(cloud, context, ref, "writer");
      return once(cloud, ResolveConflictsResponseSchema, repository.id, request, () => {
        resolveConflicts(cloud, repository, caller.person.id, message, resolutions);
        return { result: { outcome: EditOutcome.COMMITTED } };
      });
    },
  };
}

/**
 * BigInt division drops what is below a millisecond: 5_000_999n becomes 5. It runs before
 * Number(), since nanoseconds of the present day are too large for a number to hold exactly.
 */
function deletedNode({ nodeId, deletedAtNs }: DeletedRecord) {
  return { nodeId, deletedAt: Number(deletedAtNs / 1_000_000n) };
}

/**
 * Pairs results with records by position, so recover has to return one result for each record, in
 * the order given.
 */
function recoveriesOf(
  records: readonly DeletedRecord[],
  recovered: readonly Recovered[],
): MessageInitShape<typeof RecoverySchema>[] {
  return recovered.map(({ outcome, path }, index) => ({
    outcome: recoverOutcomes[outcome],
    path,
    record: records[index],
  }));
}

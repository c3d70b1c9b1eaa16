/*
 * Opens repositories, decides what a caller may do in them and records their changes. Each change
 * goes through `commit`, which appends a revision and then announces events about it; the tree
 * itself is not stored but replayed from the revisions. Events carry rising numbers, and the topic
 * told to `cloud.changed` is built from the repository's id. A call from outside enters through
 * `repositoryFor`, which checks workspace membership before it looks at the repository.
 */
import { randomBytes } from "node:crypto";
import { Code, type HandlerContext } from "@connectrpc/connect";
import type { RepositoryRef } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { type WorkspaceCaller, workspaceMemberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import type { ChangeRecord, NodeRecord, RepositoryRecord } from "../records.ts";
import { refusal } from "../refusal.ts";
import { treeAt } from "./tree.ts";

/**
 * Older events are dropped beyond this number, so a reader far behind finds a gap between its last
 * number and the first one kept.
 */
const keptEvents = 2_000;

/**
 * The numbers serve only for comparing: a manager (3) passes where a writer (2) is needed, a
 * reader (1) doesn't.
 */
const ranks = { reader: 1, writer: 2, manager: 3 } as const;
export type RepositoryRank = keyof typeof ranks;

/** The repository of a workspace's place, if it was set up already. */
export function repositoryOf(
  cloud: Cloud,
  workspaceId: string,
  kind: RepositoryRecord["kind"],
  ownerId = "",
): RepositoryRecord | undefined {
  return cloud.state.repositories.find(
    (one) => one.workspaceId === workspaceId && one.kind === kind && one.ownerId === ownerId,
  );
}

/** Sets up the repository of a place, or gives the one it has. */
export function openRepository(
  cloud: Cloud,
  workspaceId: string,
  kind: RepositoryRecord["kind"],
  ownerId = "",
): RepositoryRecord {
  const known = repositoryOf(cloud, workspaceId, kind, ownerId);
  // Makes opening repeatable: a second call for the same place adds neither a repository nor a
  // revision.
  if (known) return known;
  const root: NodeRecord = {
    id: fileId(),
    parentId: "",
    kind: "directory",
    name: "",
    mtimeNs: nanoseconds(cloud.now()),
    admissionId: "",
  };
  const repository: RepositoryRecord = {
    id: fileId(),
    workspaceId,
    kind,
    ownerId,
    memberIds: [],
    branchId: fileId(),
    rootId: root.id,
    revisions: [],
    conflicts: [],
    events: [],
  };
  cloud.state.repositories.push(repository);
  // The root enters by a commit like other nodes, so an opened repository has at least one
  // revision and its newest tree holds the root.
  commit(cloud, repository, "", "", { [root.id]: root });
  return repository;
}

/** A person's right in a repository; nothing for those who may not even read it. */
export function rankIn(
  repository: RepositoryRecord,
  { person, member }: WorkspaceCaller,
): RepositoryRank | undefined {
  switch (repository.kind) {
    case "library":
      return member.role === "admin" ? "manager" : "reader";
    case "personal":
      return repository.ownerId === person.id ? "manager" : undefined;
    case "space":
      return repository.memberIds.includes(person.id) ? "writer" : undefined;
    default:
      // Fails to compile when a new kind is added without a case here.
      return repository.kind satisfies never;
  }
}

/** The repository that a call names, when its caller has at least the given right there. */
export function repositoryFor(
  cloud: Cloud,
  context: HandlerContext,
  ref: Pick<RepositoryRef, "workspaceId" | "repoId"> | undefined,
  needed: RepositoryRank = "reader",
): { readonly repository: RepositoryRecord; readonly caller: WorkspaceCaller } {
  const caller = workspaceMemberOf(cloud, context, ref?.workspaceId ?? "");
  // The workspace must match as well as the id: membership was checked for the workspace named in
  // the call, and must not open a repository of another one.
  const repository = cloud.state.repositories.find(
    (one) => one.id === ref?.repoId && one.workspaceId === ref.workspaceId,
  );
  const rank = repository && rankIn(repository, caller);
  // A missing repository and one without any right give the same answer, so the caller doesn't
  // learn which it was.
  if (!repository || !rank) throw refusal(Code.NotFound, "These files are no longer available.");
  if (ranks[rank] < ranks[needed]) throw refusal(Code.PermissionDenied, "You can only read these files.");
  return { repository, caller };
}

/** Adds a revision; nothing changes when there is nothing to change. */
export function commit(
  cloud: Cloud,
  repository: RepositoryRecord,
  personId: string,
  message: string,
  changes: Readonly<Record<string, NodeRecord | null>>,
): void {
  const nodeIds = Object.keys(changes);
  if (nodeIds.length === 0) return;
  const revisionId = fileId();
  // Times rise strictly even when the clock stands still or goes back: after a revision at 1000, a
  // commit at 1000 gets 1001.
  repository.revisions.push({
    id: revisionId,
    message,
    authorId: personId.replaceAll("-", ""),
    createdAt: Math.max(cloud.now(), (repository.revisions.at(-1)?.createdAt ?? 0) + 1),
    changes,
  });
  // Must follow the push, since `treeAt` has to see the new revision: a node set to null is gone
  // from that tree and is told as "NodeRemoved".
  announce(cloud, repository, [
    { kind: "RevisionCreated", nodeId: "", revisionId },
    { kind: "BranchChanged", nodeId: "", revisionId },
    ...nodeIds.map((nodeId) => ({
      kind: treeAt(repository).has(nodeId) ? "NodeChanged" : "NodeRemoved",
      nodeId,
      revisionId,
    })),
  ]);
}

export function announce(
  cloud: Cloud,
  repository: RepositoryRecord,
  events: readonly Omit<ChangeRecord, "seq">[],
): void {
  const last = lastSeq(repository);
  // Numbers go on from the last event: after 7, two new ones get 8 and 9. Cutting from the front
  // keeps the newest, so numbering never starts again.
  repository.events = [
    ...repository.events,
    ...events.map((event, index) => ({ ...event, seq: last + index + 1 })),
  ].slice(-keptEvents);
  cloud.changed(repositoryTopic(repository));
}

export function lastSeq(repository: RepositoryRecord): number {
  return repository.events.at(-1)?.seq ?? 0;
}

export function repositoryTopic(repository: RepositoryRecord): string {
  return `repository:${repository.id}`;
}

export function fileId(): string {
  return randomBytes(16).toString("hex");
}

export function nanoseconds(milliseconds: number): string {
  // Appends six zeros as text, since the product would exceed what a number holds exactly: 5
  // becomes "5000000". Needs whole milliseconds.
  return `${milliseconds}000000`;
}

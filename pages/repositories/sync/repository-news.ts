import type { RepositoryChange } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";

const revisionKinds: ReadonlySet<string> = new Set([
  "RevisionCreated",
  "BranchChanged",
  "NodeChanged",
  "NodeRemoved",
]);
const nodeKinds: ReadonlySet<string> = new Set([
  "UploadPending",
  "AdmissionReady",
  "AdmissionCancelled",
  "ConflictCreated",
  "ConflictResolved",
]);
const silentKinds: ReadonlySet<string> = new Set([
  "GrantAdopted",
  "GrantSpent",
  "GrantClosed",
  "ContentReleased",
  "Maintenance",
]);

/** What has happened to a repository since its files were last read again. */
export interface News {
  readonly changed: boolean;
  /** The main branch may have a newer revision. */
  readonly revised: boolean;
  readonly thumbnails: boolean;
  /** The news arrive, for the first time or again. What was read before may be older than they are. */
  readonly caughtUp: boolean;
  /** The service can't tell what has happened since the connection broke. */
  readonly resync: boolean;
  /** Something has changed, and nobody can tell what. */
  readonly full: boolean;
  readonly nodes: ReadonlySet<string>;
}

export const noNews: News = {
  changed: false,
  revised: false,
  thumbnails: false,
  caughtUp: false,
  resync: false,
  full: false,
  nodes: new Set(),
};

export function joinNews(one: News, other: Partial<News>): News {
  const { changed, revised, thumbnails, caughtUp, resync, full, nodes } = { ...noNews, ...other };
  return {
    changed: one.changed || changed,
    revised: one.revised || revised,
    thumbnails: one.thumbnails || thumbnails,
    caughtUp: one.caughtUp || caughtUp,
    resync: one.resync || resync,
    full: one.full || full,
    nodes: new Set([...one.nodes, ...nodes]),
  };
}

/** What a batch of events says about the main branch. */
export function readEvents(
  events: readonly RepositoryChange[],
  mainBranchId: string | undefined,
): Partial<News> {
  let revised = false;
  let full = false;
  const nodes = new Set<string>();
  for (const { kind, nodeId, revisionId, branchId } of events) {
    if (revisionKinds.has(kind)) {
      if (!revisionId || !mainBranchId) full = true;
      else revised ||= branchId === mainBranchId;
    } else if (nodeKinds.has(kind)) {
      if (nodeId) nodes.add(nodeId);
      else full = true;
    } else if (!silentKinds.has(kind)) full = true;
  }
  return { changed: true, revised, full, nodes };
}

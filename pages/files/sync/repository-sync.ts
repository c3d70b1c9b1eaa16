import type { Query } from "@tanstack/react-query";
import type { RepositoryChange } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { followRepository } from "~/pages/api/follow-repository.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { getMainBranch } from "../client/branches.ts";
import { isUnder } from "../client/moves.ts";
import { cachedReadOf } from "./cached-reads.ts";
import {
  type DiffClient,
  findTouchedReads,
  listingRevision,
  type LookUp,
  type SyncedPlace,
  type TouchedReads,
} from "./touched-reads.ts";
import { updateListings } from "./update-listings.ts";

interface Sync extends SyncedPlace {
  readonly onLive: (live: boolean) => void;
  readonly follow: typeof followRepository;
  readonly client: DiffClient;
  readonly lookUp: LookUp;
}

const pauseMs = 500;
const mostWaitMs = 5000;
const searchDelayMs = 4000;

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

/** What has happened since the last pass. */
interface News {
  readonly changed: boolean;
  readonly thumbnails: boolean;
  readonly caughtUp: boolean;
  readonly resync: boolean;
  /** What has changed can't be told, so everything is read again. */
  readonly full: boolean;
  readonly nodes: ReadonlySet<string>;
}

const noNews: News = {
  changed: false,
  thumbnails: false,
  caughtUp: false,
  resync: false,
  full: false,
  nodes: new Set(),
};

/**
 * Keeps what is cached of a repository's files up to date until the signal ends it. However fast changes come, one
 * pass at a time reads again what they have touched.
 */
export function syncRepository(sync: Sync, signal: AbortSignal): void {
  const { cache, workspaceId, repositoryId } = sync;
  let news = noNews;
  let target = "";
  let synced = "";
  /** What an earlier pass aimed at, whose readings are still under way. */
  let carried: string | undefined;
  let isDue = false;
  let isRunning = false;
  let pause: ReturnType<typeof setTimeout> | undefined;
  let search: ReturnType<typeof setTimeout> | undefined;
  let endedAt = -Infinity;

  const tell = (more: Partial<News>): void => {
    news = { ...news, ...more };
    isDue = true;
    schedule();
  };
  const schedule = (): void => {
    if (isRunning || pause !== undefined || signal.aborted) return;
    pause = setTimeout(
      () => {
        pause = undefined;
        void run();
      },
      Math.max(0, endedAt + pauseMs - performance.now()),
    );
  };
  const run = async (): Promise<void> => {
    isRunning = true;
    isDue = false;
    await pass();
    isRunning = false;
    endedAt = performance.now();
    if (isDue) schedule();
  };

  const pass = async (): Promise<void> => {
    const taken = news;
    news = noNews;
    const aim = target;
    const from = taken.full ? "" : synced || listingRevision(sync);
    const cancelRefetch = carried === undefined;
    const refresh = (isStale: (query: Query) => boolean): Promise<void> =>
      cache.invalidateQueries({ predicate: isStale }, { cancelRefetch });
    const changes = {
      from,
      to: from && aim,
      nodes: taken.nodes,
      media: taken.thumbnails || taken.caughtUp,
    };
    const touched = await findTouchedReads(sync, changes, sync.client, sync.lookUp).catch(
      (): TouchedReads => ({}),
    );
    if (signal.aborted) return;
    // What was read there would name places that are no more.
    const { left = [] } = touched;
    cache.removeQueries({
      type: "inactive",
      predicate({ queryKey }) {
        const read = cachedReadOf(queryKey, workspaceId, repositoryId);
        return (
          read !== undefined && "own" in read && read.own && left.some((path) => isUnder(read.path, path))
        );
      },
    });

    const isWide = taken.changed || !from;
    if (isWide) {
      search ??= setTimeout(() => {
        search = undefined;
        refreshSearches("repository-files");
      }, searchDelayMs);
      for (const queryKey of [
        queryKeys.projectBranch(repositoryId),
        queryKeys.projectHistory(repositoryId),
        queryKeys.projectFileHistory(repositoryId),
        queryKeys.recentlyDeleted(repositoryId),
      ])
        void cache.invalidateQueries({ queryKey });
    }
    refreshSearches("repository-media");
    if (!from || taken.nodes.size > 0)
      void cache.invalidateQueries({ queryKey: queryKeys.zmfsConflicts(repositoryId) });
    if (taken.thumbnails || !from) refreshThumbnails(sync);
    const stale = {
      folders: from ? touched.folders : undefined,
      files: (from || !taken.changed) && !taken.resync ? touched.files : undefined,
    };
    const rest = refresh((query) => {
      const read = cachedReadOf(query.queryKey, workspaceId, repositoryId);
      return read !== undefined && isStaleRead(read, stale);
    });
    const { nodes } = touched;
    const updates = nodes && stale.folders && updateListings(sync, nodes, stale.folders);
    const isInTime = await settlesWithin(Promise.all([updates, rest]), mostWaitMs);

    const reached = carried ?? aim;
    if (carried !== undefined && (taken.thumbnails || taken.nodes.size > 0 || taken.caughtUp)) {
      // Readings that were left running may be older than these.
      news = {
        ...news,
        thumbnails: news.thumbnails || taken.thumbnails,
        caughtUp: news.caughtUp || taken.caughtUp,
        resync: news.resync || taken.resync,
        full: news.full || taken.caughtUp,
        nodes: new Set([...news.nodes, ...taken.nodes]),
      };
      isDue = true;
    }
    if (isInTime) {
      carried = undefined;
      synced = reached;
      isDue ||= reached !== target;
    } else {
      carried = reached;
      news = { ...news, full: true };
      isDue = true;
    }
  };
  const refreshSearches = (subject: "repository-files" | "repository-media"): void => {
    const isHere = ({ queryKey: [, first, , searched] }: Query): boolean =>
      first === repositoryId || String(searched).split(",").includes(repositoryId);
    void cache.invalidateQueries({ queryKey: [subject], predicate: isHere });
  };

  signal.addEventListener(
    "abort",
    () => {
      clearTimeout(pause);
      clearTimeout(search);
    },
    { once: true },
  );
  sync.follow({ workspaceId, repoId: repositoryId }, signal, {
    changed(events) {
      const main = cache.getQueryData<Awaited<ReturnType<typeof getMainBranch>>>(
        queryKeys.projectBranch(repositoryId),
      );
      const read = readEvents(events, main?.branchId);
      target = read.revision ?? target;
      tell({
        changed: true,
        full: news.full || read.full,
        nodes: new Set([...news.nodes, ...read.nodes]),
      });
    },
    thumbnails: () => tell({ thumbnails: true }),
    caughtUp: (resync) => tell({ caughtUp: true, full: true, resync: news.resync || resync }),
    live: sync.onLive,
    rejected: () => sync.onLive(false),
  });
}

/** What a batch of events says about the main branch. */
function readEvents(events: readonly RepositoryChange[], mainBranchId: string | undefined) {
  let revision: string | undefined;
  let full = false;
  const nodes: string[] = [];
  for (const { kind, nodeId, revisionId, branchId } of events) {
    if (revisionKinds.has(kind)) {
      if (!revisionId || !mainBranchId) full = true;
      else if (branchId === mainBranchId) revision = revisionId;
    } else if (nodeKinds.has(kind)) {
      if (nodeId) nodes.push(nodeId);
      else full = true;
    } else if (!silentKinds.has(kind)) full = true;
  }
  return { revision, full, nodes };
}

function isStaleRead(read: NonNullable<ReturnType<typeof cachedReadOf>>, stale: TouchedReads): boolean {
  switch (read.kind) {
    case "file":
      // A kit is read with all that lies in it.
      return read.own && (!stale.files || [...stale.files].some((path) => isUnder(path, read.path)));
    case "entry":
      return stale.folders === undefined;
    case "listing":
      return stale.folders === undefined || (read.own && stale.folders.has(read.path));
    case "other":
      return true;
    case "revision":
      return false;
    default:
      return read satisfies never;
  }
}

/** Asks again for the small pictures that weren't made yet. */
function refreshThumbnails({ cache, repositoryId }: SyncedPlace): void {
  const isMissing = ({ state: { data } }: Query): boolean =>
    !data || (data as { readonly pending?: boolean }).pending === true;
  const filters = { queryKey: queryKeys.zmfsThumbnail(repositoryId), predicate: isMissing };
  void cache
    .cancelQueries(filters)
    .then(() => cache.refetchQueries({ ...filters, type: "active" }, { cancelRefetch: false }));
}

async function settlesWithin(work: Promise<unknown>, milliseconds: number): Promise<boolean> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<boolean>((resolve) => {
    timer = setTimeout(() => resolve(false), milliseconds);
  });
  const isInTime = await Promise.race([
    work.then(
      () => true,
      () => true,
    ),
    late,
  ]);
  clearTimeout(timer);
  return isInTime;
}

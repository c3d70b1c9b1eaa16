import type { Query } from "@tanstack/react-query";
import type { followRepository } from "~/pages/api/follow-repository.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { wait } from "~/pages/api/wait.ts";
import type { getMainBranch } from "../branches.ts";
import { isUnder } from "../moves.ts";
import { cachedReadOf } from "./cached-reads.ts";
import { joinNews, type News, noNews, readEvents } from "./repository-news.ts";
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

/**
 * Keeps what is cached of a repository's files up to date until the signal ends it. However fast changes come, one
 * pass at a time reads again what they have touched.
 */
export function syncRepository(sync: Sync, signal: AbortSignal): void {
  const { cache, workspaceId, repositoryId } = sync;
  let news = noNews;
  /** The newest revision of the main branch. */
  let target = "";
  /** The one that the cache was last brought to. */
  let synced = "";
  /** What an earlier pass aimed at, whose readings are still under way. */
  let carried: string | undefined;
  let search: ReturnType<typeof setTimeout> | undefined;

  const runSoon = paced(async () => {
    const taken = news;
    const aim = target;
    news = noNews;
    const from = taken.full ? "" : synced || listingRevision(sync);
    if (taken.changed || !from)
      search ??= setTimeout(() => {
        search = undefined;
        refreshSearches(sync, "repository-files");
      }, searchDelayMs);
    const isInTime = await readAgain(
      sync,
      { news: taken, from, to: aim, keepsRunning: carried !== undefined },
      signal,
    );
    if (signal.aborted) return;

    const reached = carried ?? aim;
    // Reads of an earlier pass are still running and may have begun before this news, so they are repeated for it.
    if (carried !== undefined && (taken.thumbnails || taken.nodes.size > 0 || taken.caughtUp))
      tell({ ...taken, changed: false, full: taken.caughtUp });
    carried = isInTime ? undefined : reached;
    if (!isInTime) tell({ full: true });
    else {
      synced = reached;
      if (reached !== target) runSoon();
    }
  }, signal);
  const tell = (more: Partial<News>): void => {
    news = joinNews(news, more);
    runSoon();
  };

  signal.addEventListener("abort", () => clearTimeout(search), { once: true });
  sync.follow({ workspaceId, repoId: repositoryId }, signal, {
    changed(events) {
      const main = cache.getQueryData<Awaited<ReturnType<typeof getMainBranch>>>(
        queryKeys.projectBranch(repositoryId),
      );
      const read = readEvents(events, main?.branchId);
      target = read.revision ?? target;
      tell(read.news);
    },
    thumbnails: () => tell({ thumbnails: true }),
    caughtUp: (resync) => tell({ caughtUp: true, full: true, resync }),
    live: sync.onLive,
    rejected: () => sync.onLive(false),
  });
}

/** Gives what runs the work soon: never twice at once, and with a pause after each time. */
function paced(work: () => Promise<void>, signal: AbortSignal): () => void {
  let isDue = false;
  let isRunning = false;
  const run = async (): Promise<void> => {
    isRunning = true;
    try {
      await wait(0, signal);
      while (isDue) {
        isDue = false;
        await work();
        await wait(pauseMs, signal);
      }
    } finally {
      // Work that failed doesn't keep later work from being done.
      isRunning = false;
    }
  };
  return () => {
    isDue = true;
    if (!isRunning)
      run().catch((error: unknown) => {
        if (!signal.aborted) throw error;
      });
  };
}

interface Pass {
  readonly news: News;
  /** The revision of what is cached; empty when that isn't known, and all has to be read again. */
  readonly from: string;
  readonly to: string;
  /** Readings that are under way go on instead of beginning anew. */
  readonly keepsRunning: boolean;
}

/** Reads again what the news have touched. Answers whether all of it has come in time. */
async function readAgain(sync: Sync, pass: Pass, signal: AbortSignal): Promise<boolean> {
  const { cache, workspaceId, repositoryId } = sync;
  const { news, from, to, keepsRunning } = pass;
  const touched = await findTouchedReads(
    sync,
    // Until a change names a revision, the cache is at the newest.
    { from, to: from && (to || from), nodes: news.nodes, media: news.thumbnails || news.caughtUp },
    sync.client,
    sync.lookUp,
  ).catch((): TouchedReads => ({}));
  if (signal.aborted) return false;
  // Of folders that were moved or deleted, forget what isn't on screen: it names paths that are no more.
  const { left = [], nodes } = touched;
  cache.removeQueries({
    type: "inactive",
    predicate({ queryKey }) {
      const read = cachedReadOf(queryKey, workspaceId, repositoryId);
      return read !== undefined && "own" in read && read.own && left.some((path) => isUnder(read.path, path));
    },
  });

  if (news.changed || !from)
    for (const queryKey of [
      queryKeys.projectBranch(repositoryId),
      queryKeys.projectHistory(repositoryId),
      queryKeys.projectFileHistory(repositoryId),
      queryKeys.recentlyDeleted(repositoryId),
    ])
      void cache.invalidateQueries({ queryKey });
  refreshSearches(sync, "repository-media");
  if (!from || news.nodes.size > 0)
    void cache.invalidateQueries({ queryKey: queryKeys.zmfsConflicts(repositoryId) });
  if (news.thumbnails || !from) refreshThumbnails(sync);
  const stale = {
    folders: from ? touched.folders : undefined,
    files: (from || !news.changed) && !news.resync ? touched.files : undefined,
  };
  const isStale = ({ queryKey }: Query): boolean => {
    const read = cachedReadOf(queryKey, workspaceId, repositoryId);
    return read !== undefined && isStaleRead(read, stale);
  };
  const reads = cache.invalidateQueries({ predicate: isStale }, { cancelRefetch: !keepsRunning });
  const updates = nodes && stale.folders && updateListings(sync, nodes, stale.folders);
  return settlesWithin(Promise.all([updates, reads]), mostWaitMs);
}

function refreshSearches(
  { cache, repositoryId }: SyncedPlace,
  subject: "repository-files" | "repository-media",
): void {
  const isHere = ({ queryKey: [, first, , searched] }: Query): boolean =>
    first === repositoryId || String(searched).split(",").includes(repositoryId);
  void cache.invalidateQueries({ queryKey: [subject], predicate: isHere });
}

function isStaleRead(read: NonNullable<ReturnType<typeof cachedReadOf>>, stale: TouchedReads): boolean {
  switch (read.kind) {
    case "file":
      // The entry of a kit also tells of the files in it, so a change of any of them counts.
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

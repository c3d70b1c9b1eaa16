import { ConnectError } from "@connectrpc/connect";
import type { Query } from "@tanstack/react-query";
import { isConnectionLost } from "~/pages/api/errors.ts";
import type { followRepository } from "~/pages/api/follow-repository.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { repeatWhenLost } from "~/pages/api/repeat.ts";
import { wait } from "~/pages/api/wait.ts";
import type { getMainBranch } from "../branches.ts";
import type { MovedFile } from "../files-moved.ts";
import type { LookUp } from "./changed-paths.ts";
import { type KeptRepository, listingRevision } from "./known-files.ts";
import { joinNews, type News, noNews, readEvents } from "./repository-news.ts";
import { type DiffClient, findTouchedFiles, type TouchedFiles, unknownChanges } from "./touched-files.ts";
import { updateReads } from "./update-reads.ts";

interface Sync extends KeptRepository {
  /** The revision that the cache was brought to when its files were followed last. */
  readonly startsAt: string;
  readonly onReached: (revisionId: string) => void;
  readonly onMoved: (moved: readonly MovedFile[]) => void;
  readonly onLive: (live: boolean) => void;
  /** The service tells nothing more. */
  readonly onEnded: () => void;
  readonly follow: typeof followRepository;
  readonly client: DiffClient;
  /** Asks which revision is the newest. */
  readonly readHead: () => Promise<string>;
  readonly lookUp: LookUp;
}

const pauseMs = 500;
const searchDelayMs = 4000;

/**
 * Keeps what is cached of a repository's files up to date until the signal ends it. However fast changes come, one
 * pass at a time reads again what they have touched. Gives what looks for changes without waiting for news.
 */
export function syncRepository(sync: Sync, signal: AbortSignal): () => void {
  const { cache, repositoryId } = sync;
  let news = noNews;
  let reached = sync.startsAt;
  let search: ReturnType<typeof setTimeout> | undefined;

  const mainBranch = () =>
    cache.getQueryData<Awaited<ReturnType<typeof getMainBranch>>>(queryKeys.projectBranch(repositoryId));

  const runSoon = paced(async () => {
    const taken = news;
    news = noNews;
    const from = reached || listingRevision(sync);
    if (taken.changed || taken.caughtUp)
      search ??= setTimeout(() => {
        search = undefined;
        refreshSearches(sync, "repository-files");
      }, searchDelayMs);
    const known = mainBranch()?.headRevisionId;
    let to = from;
    try {
      if (taken.revised || taken.full || taken.caughtUp) to = await repeatWhenLost(sync.readHead, { signal });
      const changes = { from: from || to, to, nodes: taken.nodes, media: taken.thumbnails || taken.caughtUp };
      const find = () => findTouchedFiles(sync, changes, sync.client, sync.lookUp);
      const touched = await repeatWhenLost(find, { signal });
      if (signal.aborted) return;
      sync.onMoved(touched.moved);
      // Single files don't tell at which revision they were read, only that it was after the branch.
      const resync = taken.resync || (!from && known !== undefined && known !== to);
      refresh(sync, { ...taken, resync }, from || !taken.revised ? touched : { ...touched, folders: "all" });
    } catch (error) {
      if (signal.aborted) return;
      refresh(sync, taken, unknownChanges);
      // Every call fails with an error of its own kind. Anything else is a fault of the app's.
      if (!(error instanceof ConnectError)) console.error(error);
      // What has moved is told with the next changes.
      if (isConnectionLost(error)) return;
    }
    reached = to;
    sync.onReached(to);
  }, signal);
  const tell = (more: Partial<News>): void => {
    news = joinNews(news, more);
    runSoon();
  };

  signal.addEventListener("abort", () => clearTimeout(search), { once: true });
  sync.follow({ workspaceId: sync.workspaceId, repoId: repositoryId }, signal, {
    changed: (events) => tell(readEvents(events, mainBranch()?.branchId)),
    thumbnails: () => tell({ thumbnails: true }),
    caughtUp: (resync) => tell({ caughtUp: true, resync }),
    live: sync.onLive,
    rejected: sync.onEnded,
  });
  return () => tell({ changed: true, revised: true });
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

/** Puts the changes into what is cached, and reads again what can't take them in. */
function refresh(sync: Sync, news: News, touched: TouchedFiles): void {
  const { cache, repositoryId } = sync;
  const isWhole = news.full || news.caughtUp;
  if (news.changed || news.caughtUp)
    for (const queryKey of [
      queryKeys.projectHistory(repositoryId),
      queryKeys.projectFileHistory(repositoryId),
      queryKeys.recentlyDeleted(repositoryId),
    ])
      void cache.invalidateQueries({ queryKey });
  refreshSearches(sync, "repository-media");
  if (isWhole || news.nodes.size > 0)
    void cache.invalidateQueries({ queryKey: queryKeys.zmfsConflicts(repositoryId) });
  if (news.thumbnails || isWhole) refreshThumbnails(sync);

  const folders = isWhole ? "all" : touched.folders;
  // Whoever has just begun to follow has read the files themselves a moment ago.
  const paths = news.full || news.resync ? "all" : touched.paths;
  updateReads(sync, { ...touched, folders, paths }, { restarts: news.caughtUp });
}

function refreshSearches(
  { cache, repositoryId }: KeptRepository,
  subject: "repository-files" | "repository-media",
): void {
  const isHere = ({ queryKey: [, first, , searched] }: Query): boolean =>
    first === repositoryId || String(searched).split(",").includes(repositoryId);
  void cache.invalidateQueries({ queryKey: [subject], predicate: isHere });
}

/** Asks again for the small pictures that weren't made yet. */
function refreshThumbnails({ cache, repositoryId }: KeptRepository): void {
  const isMissing = ({ state: { data } }: Query): boolean =>
    !data || (data as { readonly pending?: boolean }).pending === true;
  const filters = { queryKey: queryKeys.zmfsThumbnail(repositoryId), predicate: isMissing };
  void cache
    .cancelQueries(filters)
    .then(() => cache.refetchQueries({ ...filters, type: "active" }, { cancelRefetch: false }));
}

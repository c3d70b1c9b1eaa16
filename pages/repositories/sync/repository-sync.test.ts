/*
 * Runs `syncRepository` against a small in-memory repository and checks what it reads again,
 * forgets or patches in the query cache. `follow` fills a real `QueryClient`, keeps the callbacks
 * that the sync registers, and notes each reading in one list. A test then plays the service by
 * calling those callbacks, lets the clock run with `settle`, and compares the readings, the
 * reported moves or the cache. The prepared diff reaches the sync only once a newer revision is
 * announced, so most tests send `revision("2")` after the start at "1".
 */
import { create } from "@bufbuild/protobuf";
import { InfiniteQueryObserver, QueryClient, QueryObserver } from "@tanstack/react-query";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  NodeKind,
  type RepositoryChange,
  RepositoryChangeSchema,
  type ZmfsNode,
  ZmfsNodeSchema,
} from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { DiffResponseSchema, type NodeChange } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import type { RepositoryFollower } from "~/pages/api/follow-repository.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { DirectoryPage } from "../directory.ts";
import { type FileEntry, rawEntryOf, toFileEntry } from "../file-entry.ts";
import { type FilesRead, readsFiles } from "../files-read.ts";
import { fileQueryKey, knownFileEntry } from "../queries.ts";
import { syncRepository } from "./repository-sync.ts";

// The sync pauses 500 ms after each pass and holds file searches back for 4000 ms; tests move the
// clock themselves instead of waiting.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const repository = { workspaceId: "w", repoId: "r" };
/**
 * Keys are the paths that the parent ids and names add up to. Both have to agree, as the sync
 * works out paths from ids while the tests expect paths.
 */
const nodes: Readonly<Record<string, ZmfsNode>> = {
  "/": node("root", "", "", NodeKind.DIRECTORY),
  "/Docs": node("docs", "root", "Docs", NodeKind.DIRECTORY),
  "/Film": node("film", "root", "Film", NodeKind.DIRECTORY),
  "/Docs/a.md": node("a", "docs", "a.md"),
  "/Film/b.mp4": node("b", "film", "b.mp4"),
};

/**
 * Lies in /Film but is in no listing, so only a lookup by id can tell where it is.
 */
const cuts = node("cuts", "film", "Cuts", NodeKind.DIRECTORY);

function node(nodeId: string, parentNodeId: string, name: string, kind = NodeKind.FILE): ZmfsNode {
  return create(ZmfsNodeSchema, { nodeId, parentNodeId, name, kind });
}

/** Three folders and two files on screen, of which each reading is noted. */
async function follow(
  changes: readonly Partial<NodeChange>[] = [],
  // Brings the listings to the revision that later changes are counted from.
  first: readonly RepositoryChange[] = [revision("1")],
) {
  const cache = new QueryClient();
  const reads: string[] = [];
  // An object rather than a bare promise, so that a test can replace `ready` later and hold back
  // the next listing.
  const network = { ready: Promise.resolve() };
  const entry = (path: string) => toFileEntry("w", path, nodes[path]!);
  // The branch id tells changes on main from those on drafts. With no `headRevisionId` here, the
  // comparison with the newest revision can't cause a resync.
  cache.setQueryData(queryKeys.projectBranch("r"), { branchId: "main" });
  for (const path of ["/", "/Docs", "/Film"]) {
    // Takes direct children only: for "/" the pattern is `^/[^/]+$`, which matches /Docs but not
    // /Docs/a.md.
    const files = Object.keys(nodes)
      .filter((other) => other !== path && new RegExp(`^${path.replace(/\/$/, "")}/[^/]+$`).test(other))
      .map(entry);
    // A subscribed observer makes the query active. Without one, invalidating it would start no
    // reading, and there would be nothing to note.
    new InfiniteQueryObserver(cache, {
      queryKey: queryKeys.files("w", path, false, "zmfs:r"),
      meta: readsFiles("r", path, "listing"),
      queryFn: async (): Promise<DirectoryPage> => {
        // Noted before the wait, so a listing that is still held back already counts as read.
        reads.push(path);
        await network.ready;
        return { files, nextPageToken: "", node: nodes[path]!.nodeId, revision: "1" };
      },
      initialPageParam: "",
      getNextPageParam: () => undefined,
      structuralSharing: false,
    }).subscribe(() => {});
  }
  // The root is in no listing, as each holds only what lies below its folder, so its entry is
  // cached by itself.
  put(cache, queryKeys.directory("w", "/", "zmfs:r"), entry("/"), "/", "entry");
  // The folder had another name once, under which it is still cached.
  const drafts = [toFileEntry("w", "/Drafts/a.md", nodes["/Docs/a.md"]!)];
  // The time 1 makes this the oldest reading. Node "a" is cached under two paths, and the newer
  // one, /Docs/a.md, has to win.
  put(cache, queryKeys.files("w", "/Drafts", false, "zmfs:r"), listed(drafts), "/Drafts", "listing", 1);
  for (const path of ["/Docs/a.md", "/Film/b.mp4"])
    new QueryObserver(cache, {
      queryKey: fileQueryKey(repository, path),
      meta: readsFiles("r", path, "content"),
      queryFn: () => {
        reads.push(path);
        return entry(path);
      },
      structuralSharing: false,
    }).subscribe(() => {});

  // Set while `syncRepository` runs, since that calls `follow` at once; the later `follower!`
  // relies on it.
  let follower: RepositoryFollower | undefined;
  let head = "";
  const moved: (readonly [string, string | undefined])[] = [];
  const end = new AbortController();
  syncRepository(
    {
      cache,
      workspaceId: "w",
      repositoryId: "r",
      startsAt: "",
      onReached: () => {},
      onMoved: (files) => moved.push(...files.map(({ from, to }) => [from, to] as const)),
      onLive: () => {},
      onEnded: () => {},
      follow: (_repository, _signal, own) => {
        follower = {
          ...own,
          // Moves the head before passing the news on, so the pass that follows finds the new
          // revision. Events of other branches, or with no branch, leave it as it was.
          changed(events) {
            head = events.findLast(({ branchId }) => branchId === "main")?.revisionId ?? head;
            own.changed(events);
          },
        };
      },
      readHead: async () => head,
      client: {
        async diff({ toRevisionId }) {
          // A pass that asks before any head is known gets an error here, not the prepared
          // changes.
          if (!toRevisionId) throw new Error("Name the two versions to compare.");
          return create(DiffResponseSchema, { changes: [...changes] as NodeChange[] });
        },
      },
      lookUp: async (nodeId) => {
        // The prefix keeps lookups by id apart from readings by path. An id that is in neither
        // place gives undefined, which the sync takes as gone.
        reads.push(`only ${nodeId}`);
        return [...Object.values(nodes), cuts].find((one) => one.nodeId === nodeId);
      },
    },
    end.signal,
  );
  // Gives what was read since the last call and empties the list. 2000 ms leave room for several
  // passes but end before the 4000 ms search delay. Sorting makes the order of parallel readings
  // irrelevant.
  const settle = async () => {
    await vi.advanceTimersByTimeAsync(2000);
    return reads.splice(0).toSorted();
  };
  // Discards the first readings of the observers; the second call below discards those of the
  // first news. Tests see only what they cause.
  await settle();
  follower!.changed(first);
  await settle();
  return { follower: follower!, settle, end, cache, network, moved };
}

function put(
  cache: QueryClient,
  queryKey: readonly unknown[],
  data: unknown,
  path: string,
  as: FilesRead["as"],
  updatedAt?: number,
): void {
  // Built first because `setQueryData` alone would create the query without its `meta`. No
  // observer is attached, so the query stays inactive.
  cache.getQueryCache().build(cache, { queryKey, meta: readsFiles("r", path, as) });
  cache.setQueryData(queryKey, data, { ...(updatedAt && { updatedAt }) });
}

function listed(files: readonly FileEntry[]) {
  return { pages: [{ files }], pageParams: [""] };
}

function revision(revisionId: string, branchId = "main"): RepositoryChange {
  return create(RepositoryChangeSchema, { kind: "RevisionCreated", revisionId, branchId });
}

function change(kind: string, nodeId = ""): RepositoryChange {
  return create(RepositoryChangeSchema, { kind, nodeId });
}

/**
 * In the order that `settle` sorts to. /Drafts is missing because nobody observes it.
 */
const everything = ["/", "/Docs", "/Docs/a.md", "/Film", "/Film/b.mp4"];
const renamed = node("a", "docs", "b.md");
const docs = nodes["/Docs"];

// Each row gives the diff, the events and the expected readings. For the kit, "new" is unsure
// within "film"; that listing has one page, and one lookup costs no more than one page, so "only
// new" is read and /Film isn't.
test.each([
  [
    "a renamed file: itself",
    [{ nodeId: "a", before: nodes["/Docs/a.md"], after: renamed }],
    [revision("2")],
    ["/Docs/a.md"],
  ],
  ["a deleted file: itself", [{ nodeId: "a", before: nodes["/Docs/a.md"] }], [revision("2")], ["/Docs/a.md"]],
  ["a new file: nothing", [{ nodeId: "c", after: node("c", "film", "c.mp4") }], [revision("2")], []],
  [
    "a new kit, of which the news don't say what it is: itself",
    [{ nodeId: "new", after: node("new", "film", "New.kit", NodeKind.DIRECTORY) }],
    [revision("2")],
    ["only new"],
  ],
  [
    "a renamed folder: what lies in it",
    [{ nodeId: "docs", before: docs, after: node("docs", "root", "Texts", NodeKind.DIRECTORY) }],
    [revision("2")],
    ["/Docs", "/Docs/a.md"],
  ],
  [
    "an upload under way: itself, for its folder and for whoever shows it alone",
    [],
    [change("UploadPending", "b")],
    ["/Film/b.mp4", "only b"],
  ],
  ["an upload under way elsewhere: only itself", [], [change("UploadPending", "x")], ["only x"]],
  ["another branch: nothing", [], [revision("9", "draft")], []],
  ["what shows nowhere: nothing", [], [change("GrantSpent")], []],
  ["an unknown change: everything", [], [change("Reshuffled")], everything],
] as const)("reads again after %s", async (_, changes, events, reads) => {
  const { follower, settle } = await follow(changes);
  follower.changed(events);
  expect(await settle()).toEqual(reads);
});

// In the second row the parent "cuts" isn't cached: looking it up gives the name Cuts in "film",
// hence /Film/Cuts/a.md. In the last row the file is left out because its folder's removal already
// covers it.
test.each([
  [
    "a new name",
    [{ nodeId: "a", before: nodes["/Docs/a.md"], after: renamed }],
    [["/Docs/a.md", "/Docs/b.md"]],
  ],
  [
    "what has gone into a folder that nobody has looked into",
    [{ nodeId: "a", before: nodes["/Docs/a.md"], after: node("a", "cuts", "a.md") }],
    [["/Docs/a.md", "/Film/Cuts/a.md"]],
  ],
  [
    "a folder that has moved with a file that has left it",
    [
      { nodeId: "docs", before: docs, after: node("docs", "film", "Texts", NodeKind.DIRECTORY) },
      { nodeId: "a", before: nodes["/Docs/a.md"], after: node("a", "root", "a.md") },
    ],
    [
      ["/Docs", "/Film/Texts"],
      ["/Docs/a.md", "/a.md"],
    ],
  ],
  [
    "a deleted folder, without all that went with it",
    [
      { nodeId: "docs", before: docs },
      { nodeId: "a", before: nodes["/Docs/a.md"] },
    ],
    [["/Docs", undefined]],
  ],
] as const)("it is told where files have gone: %s", async (_, changes, expected) => {
  const { follower, settle, moved } = await follow(changes);
  follower.changed([revision("2")]);
  await settle();
  expect(moved).toEqual(expected);
});

test("what was read of a folder under its old name is forgotten", async () => {
  const { follower, settle, cache } = await follow([
    { nodeId: "docs", before: docs, after: node("docs", "root", "Texts", NodeKind.DIRECTORY) },
  ]);
  // Same name, but only the first lies below the renamed folder; the second proves that nothing
  // else is dropped.
  const [old, other] = ["/Docs/Old", "/Film/Old"].map((path) => queryKeys.files("w", path, false, "zmfs:r"));
  for (const [key, path] of [
    [old!, "/Docs/Old"],
    [other!, "/Film/Old"],
  ] as const)
    put(cache, key, listed([]), path, "listing");
  follower.changed([revision("2")]);
  await settle();
  expect(cache.getQueryData(old!)).toBeUndefined();
  expect(cache.getQueryData(other!)).toBeDefined();
});

test("listings take in what has changed, page by page, and also while a page is on its way", async () => {
  const { follower, settle, cache, network } = await follow([
    { nodeId: "a", before: nodes["/Docs/a.md"], after: node("a", "film", "a.md") },
    { nodeId: "c", after: node("c", "film", "c.mp4") },
    { nodeId: "d", after: node("d", "film", ".hidden") },
    { nodeId: "b", before: nodes["/Film/b.mp4"], after: node("b", "film", "b 2.mp4") },
  ]);
  const [left, film] = ["/Docs", "/Film"].map((path) => queryKeys.files("w", path, false, "zmfs:r"));
  const pathsIn = (key: readonly unknown[]) =>
    cache
      .getQueryData<{ readonly pages: readonly DirectoryPage[] }>(key)!
      .pages.map(({ files }) => files.map(({ path }) => path));
  let arrive = () => {};
  // From here on a listing stays under way until `arrive` is called.
  network.ready = new Promise((resolve) => (arrive = resolve));
  // Not awaited, as it can't finish before `arrive`. The page it brings still holds the old files.
  void cache.refetchQueries({ queryKey: film! });
  follower.changed([revision("2")]);
  // /Film appears once, from the refetch above: the change neither restarts it nor adds another.
  expect(await settle()).toEqual(["/Docs/a.md", "/Film", "/Film/b.mp4"]);
  arrive();
  expect(await settle()).toEqual([]);
  expect(pathsIn(left!)).toEqual([[]]);
  // The renamed file keeps its place, the added ones follow in the order of the diff, and .hidden
  // doesn't show.
  expect(pathsIn(film!)).toEqual([["/Film/b 2.mp4", "/Film/a.md", "/Film/c.mp4"]]);
});

test("a file that changed is known as it is now, also when it was once read alone and is off screen", async () => {
  // The two differ only in `admissionId`, so neither path nor name gives the change away.
  const [before, after] = ["first", "second"].map((admissionId) =>
    create(ZmfsNodeSchema, {
      nodeId: "c",
      parentNodeId: "film",
      name: "c.mp4",
      kind: NodeKind.FILE,
      selection: { admissionId },
    }),
  );
  const { follower, settle, cache } = await follow([{ nodeId: "c", before, after }]);
  const alone = toFileEntry("w", "/Film/c.mp4", before!);
  // Without an observer nothing would refetch this entry, so an outdated one could linger.
  put(cache, fileQueryKey(repository, "/Film/c.mp4"), alone, "/Film/c.mp4", "content");
  follower.changed([revision("2")]);
  await settle();
  const known = knownFileEntry(cache, repository, "/Film/c.mp4");
  expect(rawEntryOf(known)?.selection?.admissionId).toBe("second");
});

test("many changes in a row are read in few passes, and none once it has ended", async () => {
  const { follower, settle, end } = await follow();
  for (let count = 0; count < 20; count++) follower.changed([change("UploadPending", "b")]);
  // One pass makes two readings, the file and its lookup, so four allow for two passes, where 20
  // separate ones would make 40.
  expect((await settle()).length).toBeLessThanOrEqual(4);
  end.abort();
  follower.changed([change("Reshuffled")]);
  expect(await settle()).toEqual([]);
});

test("a change has those searches begin anew that look here among other places", async () => {
  const { follower, settle, cache } = await follow();
  // The last part lists the searched places, split at commas: "other,r" includes "r", "other"
  // doesn't.
  const keys = [
    queryKeys.repositoryFiles("other", "cups", "other,r"),
    queryKeys.repositoryMedia("other", "cups", "other,r"),
    queryKeys.repositoryFiles("other", "cups", "other"),
  ];
  for (const key of keys) cache.setQueryData(key, {});
  follower.changed([change("GrantSpent")]);
  await settle();
  // Media searches are refreshed within the pass, file searches only when their 4000 ms timer
  // fires, which further changes don't restart.
  await vi.advanceTimersByTimeAsync(4000);
  // The flag stays set because no observer refetches these queries.
  expect(keys.map((key) => cache.getQueryState(key)?.isInvalidated)).toEqual([true, true, false]);
});

test("new thumbnails list nothing anew, also before anything has changed", async () => {
  // With no first news the head stays empty. Thumbnails alone ask for neither the head nor a diff.
  const { follower, settle } = await follow([], []);
  follower.thumbnails();
  expect(await settle()).toEqual([]);
});

test("a document is asked for the picture that was made of it", async () => {
  const { follower, settle, cache } = await follow([], []);
  // `lacksThumbhash` accepts a paged document by its name, not just images and videos by their
  // type.
  const plan = create(ZmfsNodeSchema, {
    nodeId: "plan",
    parentNodeId: "papers",
    name: "Plan.pdf",
    kind: NodeKind.FILE,
    selection: { contentId: "1" },
  });
  // The folder id has to equal the plan's parent id, or the lookup wouldn't be matched to this
  // listing.
  const page = { files: [toFileEntry("w", "/Papers/Plan.pdf", plan)], node: "papers" };
  const listing = { pages: [page], pageParams: [""] };
  put(cache, queryKeys.files("w", "/Papers", false, "zmfs:r"), listing, "/Papers", "listing");
  follower.thumbnails();
  expect(await settle()).toEqual(["only plan"]);
});

test("a connection that comes back reads everything again", async () => {
  const { follower, settle } = await follow();
  // Catching up lists all folders anew; the `true` asks for a resync, which adds the files that
  // are read by themselves.
  follower.caughtUp(true);
  expect(await settle()).toEqual(everything);
});

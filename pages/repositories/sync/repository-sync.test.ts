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
import { rawEntryOf, toFileEntry } from "../file-entry.ts";
import { fileQueryKey, knownFileEntry } from "../queries.ts";
import { syncRepository } from "./repository-sync.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const repository = { workspaceId: "w", repoId: "r" };
const nodes: Readonly<Record<string, ZmfsNode>> = {
  "/": node("root", "", "", NodeKind.DIRECTORY),
  "/Docs": node("docs", "root", "Docs", NodeKind.DIRECTORY),
  "/Film": node("film", "root", "Film", NodeKind.DIRECTORY),
  "/Docs/a.md": node("a", "docs", "a.md"),
  "/Film/b.mp4": node("b", "film", "b.mp4"),
};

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
  const network = { ready: Promise.resolve() };
  const entry = (path: string) => toFileEntry("w", path, nodes[path]!);
  cache.setQueryData(queryKeys.projectBranch("r"), { branchId: "main" });
  for (const path of ["/", "/Docs", "/Film"]) {
    const files = Object.keys(nodes)
      .filter((other) => other !== path && new RegExp(`^${path.replace(/\/$/, "")}/[^/]+$`).test(other))
      .map(entry);
    new InfiniteQueryObserver(cache, {
      queryKey: queryKeys.files("w", path, false, "zmfs:r"),
      queryFn: async (): Promise<DirectoryPage> => {
        reads.push(path);
        await network.ready;
        return { files, nextPageToken: "", node: nodes[path]!.nodeId, revision: "1" };
      },
      initialPageParam: "",
      getNextPageParam: () => undefined,
      structuralSharing: false,
    }).subscribe(() => {});
  }
  cache.setQueryData(queryKeys.directory("w", "/", "zmfs:r"), entry("/"));
  // The folder had another name once, under which it is still cached.
  cache.setQueryData(
    queryKeys.files("w", "/Drafts", false, "zmfs:r"),
    {
      pages: [{ files: [toFileEntry("w", "/Drafts/a.md", nodes["/Docs/a.md"]!)] }],
      pageParams: [""],
    },
    { updatedAt: 1 },
  );
  for (const path of ["/Docs/a.md", "/Film/b.mp4"])
    new QueryObserver(cache, {
      queryKey: fileQueryKey(repository, path),
      queryFn: () => {
        reads.push(path);
        return entry(path);
      },
      structuralSharing: false,
    }).subscribe(() => {});

  let follower: RepositoryFollower | undefined;
  const end = new AbortController();
  syncRepository(
    {
      cache,
      workspaceId: "w",
      repositoryId: "r",
      onLive: () => {},
      follow: (_repository, _signal, own) => {
        follower = own;
      },
      client: {
        async diff({ toRevisionId }) {
          if (!toRevisionId) throw new Error("Name the two versions to compare.");
          return create(DiffResponseSchema, { changes: [...changes] as NodeChange[] });
        },
      },
      lookUp: async (nodeId) => {
        reads.push(`only ${nodeId}`);
        return Object.values(nodes).find((one) => one.nodeId === nodeId);
      },
    },
    end.signal,
  );
  const settle = async () => {
    await vi.advanceTimersByTimeAsync(2000);
    return reads.splice(0).toSorted();
  };
  await settle();
  follower!.changed(first);
  await settle();
  return { follower: follower!, settle, end, cache, network };
}

function revision(revisionId: string, branchId = "main"): RepositoryChange {
  return create(RepositoryChangeSchema, { kind: "RevisionCreated", revisionId, branchId });
}

function change(kind: string, nodeId = ""): RepositoryChange {
  return create(RepositoryChangeSchema, { kind, nodeId });
}

const everything = ["/", "/Docs", "/Docs/a.md", "/Film", "/Film/b.mp4"];
const renamed = node("a", "docs", "b.md");
const docs = nodes["/Docs"];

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
    "a new folder, of which only a listing tells whether it is a kit: the one around it",
    [{ nodeId: "new", after: node("new", "film", "New", NodeKind.DIRECTORY) }],
    [revision("2")],
    ["/Film"],
  ],
  [
    "a renamed folder: everything",
    [{ nodeId: "docs", before: docs, after: node("docs", "root", "Texts", NodeKind.DIRECTORY) }],
    [revision("2")],
    everything,
  ],
  [
    "an upload under way: its folder and itself",
    [],
    [change("UploadPending", "b")],
    ["/Film", "/Film/b.mp4"],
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

test("what was read of a folder under its old name is forgotten", async () => {
  const { follower, settle, cache } = await follow([
    { nodeId: "docs", before: docs, after: node("docs", "root", "Texts", NodeKind.DIRECTORY) },
  ]);
  const [old, other] = ["/Docs/Old", "/Film/Old"].map((path) => queryKeys.files("w", path, false, "zmfs:r"));
  for (const key of [old!, other!]) cache.setQueryData(key, { pages: [{ files: [] }], pageParams: [""] });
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
  network.ready = new Promise((resolve) => (arrive = resolve));
  void cache.refetchQueries({ queryKey: film! });
  follower.changed([revision("2")]);
  expect(await settle()).toEqual(["/Docs/a.md", "/Film", "/Film/b.mp4"]);
  arrive();
  expect(await settle()).toEqual([]);
  expect(pathsIn(left!)).toEqual([[]]);
  expect(pathsIn(film!)).toEqual([["/Film/b 2.mp4", "/Film/a.md", "/Film/c.mp4"]]);
});

test("a file that changed is known as it is now, also when it was once read alone and is off screen", async () => {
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
  cache.setQueryData(fileQueryKey(repository, "/Film/c.mp4"), toFileEntry("w", "/Film/c.mp4", before!));
  follower.changed([revision("2")]);
  await settle();
  const known = knownFileEntry(cache, repository, "/Film/c.mp4");
  expect(rawEntryOf(known)?.selection?.admissionId).toBe("second");
});

test("many changes in a row are read in few passes, and none once it has ended", async () => {
  const { follower, settle, end } = await follow();
  for (let count = 0; count < 20; count++) follower.changed([change("UploadPending", "b")]);
  expect((await settle()).length).toBeLessThanOrEqual(4);
  end.abort();
  follower.changed([change("Reshuffled")]);
  expect(await settle()).toEqual([]);
});

test("a change reads the branch again, and searches that look here among other places", async () => {
  const { follower, settle, cache } = await follow();
  const keys = [
    queryKeys.projectBranch("r"),
    queryKeys.repositoryFiles("other", "cups", "other,r"),
    queryKeys.repositoryMedia("other", "cups", "other,r"),
    queryKeys.repositoryFiles("other", "cups", "other"),
  ];
  for (const key of keys) cache.setQueryData(key, {});
  follower.changed([change("GrantSpent")]);
  await settle();
  await vi.advanceTimersByTimeAsync(4000);
  expect(keys.map((key) => cache.getQueryState(key)?.isInvalidated)).toEqual([true, true, true, false]);
});

test("new thumbnails list nothing anew, also before anything has changed", async () => {
  const { follower, settle } = await follow([], []);
  follower.thumbnails();
  expect(await settle()).toEqual([]);
});

test("a connection that comes back reads everything again", async () => {
  const { follower, settle } = await follow();
  follower.caughtUp(true);
  expect(await settle()).toEqual(everything);
});

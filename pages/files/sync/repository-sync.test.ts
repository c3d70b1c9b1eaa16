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
import type { DirectoryPage } from "../client/directory.ts";
import { toFileEntry } from "../client/file-entry.ts";
import { fileQueryKey } from "../client/queries.ts";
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
async function follow(changes: readonly Partial<NodeChange>[] = []) {
  const cache = new QueryClient();
  const reads: string[] = [];
  const entry = (path: string) => toFileEntry("w", path, nodes[path]!);
  cache.setQueryData(queryKeys.projectBranch("r"), { branchId: "main" });
  for (const path of ["/", "/Docs", "/Film"]) {
    const files = Object.keys(nodes)
      .filter((other) => other !== path && new RegExp(`^${path.replace(/\/$/, "")}/[^/]+$`).test(other))
      .map(entry);
    new InfiniteQueryObserver(cache, {
      queryKey: queryKeys.files("w", path, false, "zmfs:r"),
      queryFn: (): DirectoryPage => {
        reads.push(path);
        return { files, nextPageToken: "", node: "", revision: "1" };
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
      folder: () => "/",
      onLive: () => {},
      follow: (_repository, _signal, own) => {
        follower = own;
      },
      client: { diff: async () => create(DiffResponseSchema, { changes: [...changes] as NodeChange[] }) },
    },
    end.signal,
  );
  const settle = async () => {
    await vi.advanceTimersByTimeAsync(2000);
    return reads.splice(0).toSorted();
  };
  await settle();
  // Brings the listings to the revision that later changes are counted from.
  follower!.changed([revision("1")]);
  await settle();
  return { follower: follower!, settle, end, cache };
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
    "a renamed file: its folder and itself",
    [{ nodeId: "a", before: nodes["/Docs/a.md"], after: renamed }],
    [revision("2")],
    ["/", "/Docs", "/Docs/a.md"],
  ],
  [
    "a deleted file: its folder and itself",
    [{ nodeId: "a", before: nodes["/Docs/a.md"] }],
    [revision("2")],
    ["/", "/Docs", "/Docs/a.md"],
  ],
  [
    "a new file: its folder",
    [{ nodeId: "c", after: node("c", "film", "c.mp4") }],
    [revision("2")],
    ["/", "/Film"],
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
    ["/", "/Film", "/Film/b.mp4"],
  ],
  ["another branch: the folder on screen", [], [revision("9", "draft")], ["/"]],
  ["what shows nowhere: the folder on screen", [], [change("GrantSpent")], ["/"]],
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

test("many changes in a row are read in few passes, and none once it has ended", async () => {
  const { follower, settle, end } = await follow();
  for (let count = 0; count < 20; count++) follower.changed([change("GrantSpent")]);
  expect((await settle()).length).toBeLessThanOrEqual(2);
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

test("a connection that comes back reads everything again", async () => {
  const { follower, settle } = await follow();
  follower.caughtUp(true);
  expect(await settle()).toEqual(everything);
});

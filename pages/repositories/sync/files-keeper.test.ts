/*
 * Runs the keeper of a repository's cached files against a test cloud, and in the last cases
 * against a cache filled by hand. The cloud tests open a folder or file through a query cache, let
 * the keeper follow the repository, make a change and wait until the cached data shows it. Whether
 * a change goes through the keeper's changed method or only to the service decides which path is
 * tried: one's own move or a colleague's. All cloud tests share one running cloud, so call counts
 * are compared as differences.
 */
import { create } from "@bufbuild/protobuf";
import { type InfiniteData, InfiniteQueryObserver, QueryClient, QueryObserver } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { NodeKind, type ZmfsNode, ZmfsNodeSchema } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { projectBranchQuery, type RepositorySource } from "../branches.ts";
import { type DirectoryPage, filesInPages } from "../directory.ts";
import { commitEdits, type FileEdit } from "../edits.ts";
import { toFileEntry } from "../file-entry.ts";
import { onFilesMoved } from "../files-moved.ts";
import { readsFiles } from "../files-read.ts";
import { createFolder } from "../folders.ts";
import { moveEntries } from "../moves.ts";
import { resolveNode } from "../nodes.ts";
import { directoryEntryQuery, directoryPagesQuery, fileQuery } from "../queries.ts";
// First: it gives the clients a page to connect from.
import { openFiles } from "../testing/open-files.ts";
import { writeTextFile } from "../write-text-file.ts";
import { filesKeeper } from "./files-keeper.ts";

const running = testCloud();

/** A window that shows a folder, and what it lists. */
async function openFolder(source: RepositorySource, path: string, cache = new QueryClient()) {
  const folder = await cache.fetchQuery(directoryEntryQuery(source, path));
  const listing = new InfiniteQueryObserver(cache, directoryPagesQuery(source, folder, false));
  const leave = listing.subscribe(() => undefined);
  // Keepers are held by cache and repository, so two views with the same cache share one keeper
  // and one stream. A view with its own cache gets a keeper of its own.
  const unfollow = filesKeeper(cache, source.repository).follow();
  const names = () => filesInPages(listing.getCurrentResult().data?.pages ?? []).map(({ name }) => name);
  // The folder must hold at least one visible entry, or this wait fails.
  await vi.waitFor(() => expect(names().length).toBeGreaterThan(0));
  return {
    cache,
    names,
    close() {
      // The listing loses its observer at once, but the keeper goes on following for another
      // second after unfollow.
      leave();
      unfollow();
    },
  };
}

/** Nothing is on its way for a while. */
async function calm(): Promise<void> {
  const methods = ["ListDirectory", "ResolvePath", "Stat"].map((name) => `FileService/${name}`);
  const count = () =>
    [...methods, "VersionService/Diff"].reduce((sum, name) => sum + running.callsOf(name), 0);
  // Starting from -1, which no sum of calls can equal, makes it wait at least once. It ends when
  // 700 ms pass without a further call of these four methods.
  for (let before = -1; before !== count();) {
    before = count();
    await new Promise((resolve) => setTimeout(resolve, 700));
  }
}

test("two views read a colleague's change once, and hear where files went; one's own moves are told at once", async () => {
  const source = await openFiles(running.origin);
  await writeTextFile(source, "/Notes/a.md", "a", "");
  await writeTextFile(source, "/Notes/b.md", "b", "");
  const view = await openFolder(source, "/Notes");
  const other = await openFolder(source, "/", view.cache);
  await calm();
  const told: unknown[] = [];
  const end = onFilesMoved((_, moved) => told.push(...moved.map(({ from, to }) => [from, to])));
  const calls = () =>
    ["VersionService/Diff", "FileService/ListDirectory"].map((method) => running.callsOf(method));

  const [diffs, lists] = calls();
  // The keeper isn't told of this move through changed, so it has to learn of it from the service,
  // as with a colleague's.
  await moveEntries(source, [{ from: "/Notes/a.md", to: "/Notes/c.md" }]);
  await vi.waitFor(() => expect(view.names()).toEqual(["c.md", "b.md"]));
  await calm();
  // One comparison serves both views, and no folder is listed again: the pages are edited in
  // place, which is also why c.md stands where a.md stood.
  expect(calls()).toEqual([diffs! + 1, lists]);
  expect(told.splice(0)).toEqual([["/Notes/a.md", "/Notes/c.md"]]);

  const moves = [{ from: "/Notes/b.md", to: "/d.md" }];
  await moveEntries(source, moves);
  // This tells of the move before it returns, so the next line needs no wait. It also remembers
  // /d.md under the node's id; when the news name the same target, start and end are equal and the
  // move is dropped, which keeps the count at one below.
  filesKeeper(view.cache, source.repository).changed(moves);
  expect(told).toEqual([["/Notes/b.md", "/d.md"]]);
  await vi.waitFor(() => expect(view.names()).toEqual(["c.md"]));
  await calm();
  expect(other.names()).toContain("d.md");
  expect(told).toHaveLength(1);
  end();
  view.close();
  other.close();
});

test("what somebody saves after a file was read, and before its news are heard, shows as well", async () => {
  const source = await openFiles(running.origin);
  await writeTextFile(source, "/Late.md", "one", "");
  const cache = new QueryClient();
  await cache.fetchQuery(projectBranchQuery(source.repository));
  const file = new QueryObserver(cache, fileQuery(source, "/Late.md"));
  const leave = file.subscribe(() => undefined);
  const content = () => file.getCurrentResult().data?.content?.id;
  await vi.waitFor(() => expect(content()).toBeDefined());
  const first = content();
  await writeTextFile(source, "/Late.md", "two");
  // Following begins only after the second save, so the keeper has to notice that what was read is
  // already out of date.
  const unfollow = filesKeeper(cache, source.repository).follow();
  await vi.waitFor(() => expect(content()).not.toBe(first));
  leave();
  unfollow();
});

test("in a long folder, a new one shows although it stands beyond what is listed, also when that is read again", async () => {
  const source = await openFiles(running.origin);
  await createFolder(source, "/", "Long");
  const { nodeId: value } = await resolveNode(source, "/Long");
  // The names run from A0 to A200, so Zebra comes after them all by name.
  const edits = Array.from({ length: 201 }, (_, number): FileEdit => {
    const folder = { parent: { ref: { case: "nodeId", value } }, name: `A${number}`, mtimeNs: 1n } as const;
    return { edit: { case: "createDirectory", value: folder } };
  });
  await commitEdits(source, "Fill it", edits);
  const view = await openFolder(source, "/Long");
  await calm();
  await createFolder(source, "/Long", "Zebra");
  await vi.waitFor(() => expect(view.names()).toContain("Zebra"));
  // Reading again replaces the pages, so an entry that was merely added to them would be lost here
  // if nothing remembered it.
  await view.cache.invalidateQueries();
  expect(view.names()).toContain("Zebra");
  await moveEntries(source, [{ from: "/Long/Zebra", to: "/Zebra" }]);
  await vi.waitFor(() => expect(view.names()).not.toContain("Zebra"));
  view.close();
});

/**
 * Parent ids tie these nodes to the listings below: "root" for / and "docs" for /Docs. Film is
 * known as an entry of the root but has no listing of its own.
 */
const nodes: Readonly<Record<string, ZmfsNode>> = {
  "/Docs": node("docs", "root", "Docs", NodeKind.DIRECTORY),
  "/Film": node("film", "root", "Film", NodeKind.DIRECTORY),
  "/a.md": node("a", "root", "a.md"),
  "/b.md": node("b", "root", "b.md"),
  "/Docs/c.md": node("c", "docs", "c.md"),
};

function node(nodeId: string, parentNodeId: string, name: string, kind = NodeKind.FILE): ZmfsNode {
  return create(ZmfsNodeSchema, { nodeId, parentNodeId, name, kind });
}

// Each row gives the change, then the paths expected in / and in /Docs. A renamed file keeps its
// place, while one that arrives from another folder is added at the end, so /Docs/a.md follows
// /Docs/c.md.
test.each([
  ["a new name", { from: "/a.md", to: "/z.md" }, ["/Docs", "/Film", "/z.md", "/b.md"], ["/Docs/c.md"]],
  [
    "a file that has moved into a folder that is listed",
    { from: "/a.md", to: "/Docs/a.md" },
    ["/Docs", "/Film", "/b.md"],
    ["/Docs/c.md", "/Docs/a.md"],
  ],
  [
    "one that has moved out of sight",
    { from: "/a.md", to: "/Film/a.md" },
    ["/Docs", "/Film", "/b.md"],
    ["/Docs/c.md"],
  ],
  ["one that is deleted", { from: "/Docs/c.md" }, ["/Docs", "/Film", "/a.md", "/b.md"], []],
])("the listings know at once of what the person did: %s", async (_, change, top, docs) => {
  const cache = new QueryClient();
  const listings = (
    [
      ["/", "root"],
      ["/Docs", "docs"],
    ] as const
  ).map(([folder, id]) => {
    const inside = Object.entries(nodes).filter(([, { parentNodeId }]) => parentNodeId === id);
    const files = inside.map(([path, own]) => toFileEntry("w", path, own));
    const queryKey = ["files", "w", folder];
    // The query is built with its meta before it gets data, since the keeper finds listings by
    // what the meta says they read.
    cache.getQueryCache().build(cache, { queryKey, meta: readsFiles("r", folder, "listing") });
    // The page's node is the folder's id, against which a moved node's parent is compared. The
    // empty token marks the listing as complete.
    const page: DirectoryPage = { files, nextPageToken: "", node: id, revision: "1" };
    cache.setQueryData(queryKey, { pages: [page], pageParams: [""] });
    return () => cache.getQueryData<InfiniteData<DirectoryPage>>(queryKey)!.pages;
  });
  // Nobody follows here, so no news can bring the result: the moves have to be put into the pages
  // from the cached nodes alone.
  filesKeeper(cache, { workspaceId: "w", repoId: "r" }).changed([change]);
  await vi.waitFor(() =>
    expect(listings.map((read) => filesInPages(read()).map(({ path }) => path))).toEqual([top, docs]),
  );
});

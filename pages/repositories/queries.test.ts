/*
 * Runs the folder queries against the test cloud with a fresh query cache in each test. Opening a
 * folder takes two steps: its entry is fetched by path, then its first page is listed by the
 * node's id, which the second query takes from the cached entry.
 */
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { putFile } from "~/stand-ins/cloud/files/put-file.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { moveEntries } from "./moves.ts";
import { directoryEntryQuery, directoryPagesQuery } from "./queries.ts";
// First: it gives the clients a page to connect from.
import { openFiles } from "./testing/open-files.ts";
import { writeTextFile } from "./write-text-file.ts";

const running = testCloud();

test("a folder that is opened is looked up once, and anew when another one may have taken its place", async () => {
  const source = await openFiles(running.origin);
  await writeTextFile(source, "/Notes/a.md", "first", "");
  const cache = new QueryClient();
  // Setting up may have made such calls too, so only the difference counts.
  const before = running.callsOf("FileService/ResolvePath");
  const open = async () => {
    const folder = await cache.fetchQuery(directoryEntryQuery(source, "/Notes"));
    const { pages } = await cache.fetchInfiniteQuery(directoryPagesQuery(source, folder, false));
    return pages[0]!.files.map(({ name }) => name);
  };
  expect(await open()).toEqual(["a.md"]);
  // The one call is for the entry; the listing finds the id in the cache.
  expect(running.callsOf("FileService/ResolvePath") - before).toBe(1);

  // The old folder keeps its id under the new name, and the next write puts another folder at
  // "/Notes". A listing that still used the cached id would show "a.md".
  await moveEntries(source, [{ from: "/Notes", to: "/Old notes" }]);
  await writeTextFile(source, "/Notes/b.md", "second", "");
  await cache.invalidateQueries();
  expect(await open()).toEqual(["b.md"]);
});

test("what stands behind hundreds of hidden files shows as soon as the folder opens", async () => {
  const source = await openFiles(running.origin);
  const { state } = running.cloud;
  const repository = state.repositories.find(({ id }) => id === source.repository.repoId)!;
  // 200 names that begin with a dot, and a single visible one at the end.
  const names = [...Array.from({ length: 200 }, (_, index) => `.layer-${index}`), "Cups.txt"];
  for (const name of names)
    putFile(running.cloud, repository, `Takes/${name}`, Buffer.from(name), {
      personId: state.people[0]!.id,
    });
  const cache = new QueryClient();
  const folder = await cache.fetchQuery(directoryEntryQuery(source, "/Takes"));
  // With nothing cached, this loads one page, so "Cups.txt" must already be in it.
  const { pages } = await cache.fetchInfiniteQuery(directoryPagesQuery(source, folder, false));
  expect(pages[0]!.files.map(({ name }) => name)).toEqual(["Cups.txt"]);
});

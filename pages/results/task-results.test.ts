/*
 * Checks the order of a task's results, the tabs, edit sources and parts derived from it, and how
 * a search names a result and a result becomes a search. The helpers build work items by hand:
 * plain ones, ones with a px message, and ones whose message names a source file. Each item takes
 * the next number for its place, so the order in which a test writes its items counts as the order
 * in which they were made, and moving them changes what is tested.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { PresentedFileSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { baseName } from "~/pages/repositories/path-names.ts";
import type { WorkItem } from "~/pages/threads/work/work-items.ts";
import { indexOfShownResult, resultSearchParams } from "./result-search.ts";
import { editSourceOf, orderTaskResults, partsOf, tabsAround, type TaskResult } from "./task-results.ts";

type FileInit = Omit<MessageInitShape<typeof PresentedFileSchema>, "$typeName">;
let seq = 0n;

/**
 * The key is the turn id followed by the path: /a.png in the turn "later" gets later/a.png, which
 * the tests look up.
 */
function item(path: string, more: Partial<WorkItem> = {}): WorkItem {
  seq += 1n;
  return {
    key: `${more.turnId ?? "t"}${path}`,
    kind: "image",
    place: [seq, 0],
    turnId: "t",
    path,
    name: baseName(path),
    title: path,
    note: "",
    details: [],
    publishedAt: 1,
    turnAt: 1,
    ...more,
  };
}

/**
 * An item with a px message goes through the edit chains; orderTurn puts the ones without it
 * first.
 */
function priced(path: string, file: FileInit = {}, more: Partial<WorkItem> = {}): WorkItem {
  return item(path, {
    px: create(PresentedFileSchema, { workId: "w", path, relation: "new", ...file }),
    ...more,
  });
}

function edit(path: string, edited: string, more: Partial<WorkItem> = {}): WorkItem {
  return priced(path, { relation: "edit", edited }, more);
}

/**
 * The keepsCheck answer when nobody asked for a draft.
 */
const none = () => false;
const paths = (results: readonly TaskResult[]) => results.map(({ path }) => path);
const find = (results: readonly TaskResult[], key: string) => results.find((one) => one.key === key)!;

test("an edit follows what it was made from, and what was shown keeps the order in which it was", () => {
  // The sound has no px and comes first. Visiting c visits its source b first, and b its source a,
  // so the chain is a, b, c. Then c, shown first, and a, shown second, trade places, which gives
  // c, b, a.
  const results = orderTaskResults(
    [
      edit("/c.png", "b.png", { presentedAt: 1 }),
      edit("/b.png", "workspace/a.png"),
      priced("/a.png", {}, { presentedAt: 2 }),
      item("/sound.wav"),
    ],
    none,
  );
  // The places of what was shown stay theirs; only who takes which of them changes.
  expect(paths(results)).toEqual(["/sound.wav", "/c.png", "/b.png", "/a.png"]);
});

test("drafts are left out unless they are asked for, or all there is so far", () => {
  // A leading draft with publishedAt 0 is kept while its turn holds only drafts. Once the model is
  // there, the draft becomes its poster and is listed again only as a check.
  const draft = item("/check.png", { kind: "draft", leads: true, publishedAt: 0 });
  const model = item("/cup.glb");
  expect(paths(orderTaskResults([draft], none))).toEqual(["/check.png"]);
  const [only, ...others] = orderTaskResults([draft, model], none);
  expect(others).toEqual([]);
  expect(only!.poster).toBe(draft);
  const asked = orderTaskResults([draft, model], ({ key }) => key === draft.key);
  expect(asked.map(({ path, check }) => [path, check])).toEqual([
    ["/cup.glb", undefined],
    ["/check.png", true],
  ]);
});

test("a newer save takes the tab of the earlier one, which can still be named and was its source", () => {
  const results = orderTaskResults(
    [item("/a.png"), item("/b.png"), edit("/a.png", "/a.png", { turnId: "later" })],
    none,
  );
  const [earlier, newest] = [find(results, "t/a.png"), find(results, "later/a.png")];
  const { tabs, current } = tabsAround(results, earlier);
  // latestResults deletes a path before setting it again, so the newer save stands after /b.png
  // and not in the old place of /a.png.
  expect(tabs.map(({ key }) => key)).toEqual(["t/b.png", "later/a.png"]);
  expect(current).toBe(newest);
  // The edit names its own path, so the keys tell the two saves apart, and the lower place makes
  // t/a.png the source.
  expect(editSourceOf(results, newest)).toBe(earlier);
  expect(resultSearchParams(earlier)).toMatchObject({ result: "t/a.png", output: undefined });
  expect(resultSearchParams(newest)).toMatchObject({ result: undefined, output: "/a.png" });
});

test("the parts of a cut stand behind it, numbered, and without it for themselves", () => {
  const part = (name: string, index: number) =>
    priced(`/s/final/v2/${name}.mp4`, {}, { part: { id: name, index, usd: 0.1 } });
  const parts = [part("intro", 2), part("end", 5)];
  const results = orderTaskResults([...parts, priced("/s/final/v2/sequence.mp4")], none);
  const whole = results.at(-1)!;
  // Parts are renumbered by their position in the list, so the given 2 and 5 become 1 and 2.
  expect(partsOf(results, whole).map((one) => one.part!.index)).toEqual([1, 2]);
  expect(tabsAround(results, results[0]!)).toEqual({ tabs: [whole], current: whole });
  const alone = orderTaskResults(parts, none);
  expect(tabsAround(alone, alone[0]!).tabs).toEqual(alone);
});

// A known result key wins over the path, and a known turn picks its own save. An unknown turn
// leaves the path to decide, and a search that matches nothing ends at the last result, as an
// empty one does.
test.each([
  [{}, "later/a.png"],
  [{ result: "t/b.png", output: "/a.png" }, "t/b.png"],
  [{ output: "workspace/a.png" }, "later/a.png"],
  [{ output: "/a.png", turn: "t" }, "t/a.png"],
  [{ output: "/b.png", turn: "gone" }, "t/b.png"],
  [{ output: "/gone.png", result: "gone" }, "later/a.png"],
])("the search %j names %s", (search, key) => {
  const results = orderTaskResults(
    [item("/a.png"), item("/b.png"), item("/a.png", { turnId: "later" })],
    none,
  );
  expect(results[indexOfShownResult(results, search)]?.key).toBe(key);
  expect(indexOfShownResult([], search)).toBe(-1);
});

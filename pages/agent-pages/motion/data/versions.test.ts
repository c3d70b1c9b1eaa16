import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { expect, test } from "vitest";
import { followedRevision, motionVersions, versionAt, withPageHead } from "./versions.ts";

const at = (minutes: number) => new Date(Date.UTC(2030, 0, 1, 10, minutes)).toISOString();
const presented = (revisionId: string, minutes: number) => ({
  revisionId,
  presentedAt: timestampFromMs(Date.parse(at(minutes))),
});
const restore = (from: number, revision: string, minutes: number, v: number) => ({
  revision,
  at: at(minutes),
  by: "Maya",
  from,
  v,
});

test("presentations and restores are numbered together, in the order of their times", () => {
  const versions = motionVersions({ restores: [restore(1, "a", 10, 2)] }, [
    presented("a", 0),
    presented("b", 20),
  ]);
  expect(versions.map(({ number, revision, by, note }) => [number, revision, by, note])).toEqual([
    [1, "a", "Zumo", undefined],
    [2, "a", "Maya", "Restored v1"],
    [3, "b", "Zumo", undefined],
  ]);
  // A presentation that has a number counts the presentations alone.
  const counted = { ...presented("b", 20), number: 5 };
  const numbers = motionVersions({ restores: [restore(1, "a", 10, 2)] }, [presented("a", 0), counted]);
  expect(numbers.map(({ number }) => number)).toEqual([1, 2, 6]);
});

test("a page that changed since the last version is one more, until it is presented itself", () => {
  const told = motionVersions({ restores: [] }, [presented("a", 0)]);
  const head = { revision: "b", atMs: Date.parse(at(5)) };
  expect(withPageHead(told, head).map(({ number, revision }) => [number, revision])).toEqual([
    [1, "a"],
    [2, "b"],
  ]);
  expect(followedRevision("", head, told)).toBe("b");

  // Presented under the revision of a later save: what shows stays, and nothing is counted twice.
  const after = motionVersions({ restores: [] }, [presented("a", 0), presented("c", 6)]);
  expect(withPageHead(after, head)).toBe(after);
  expect(followedRevision("b", head, after)).toBe("b");
  // An older save than the last version is no news.
  expect(followedRevision("", { ...head, atMs: Date.parse(at(-5)) }, told)).toBe("");
});

test("the time at which a video was published tells the version that it shows", () => {
  const versions = motionVersions({ restores: [] }, [presented("a", 5), presented("b", 10)]);
  const shownAt = (ms: number) => versionAt(versions, ms)?.revision;
  expect([at(7), at(12), at(1)].map((time) => shownAt(Date.parse(time)))).toEqual(["a", "b", "a"]);
  expect(shownAt(0)).toBe("b");
});

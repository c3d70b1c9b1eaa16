/*
 * Checks how deleted entries are gathered into groups and how the fate of each group is put into
 * words. The entries are built in memory, so no server or page is needed. The grouping cases vary
 * revision, time and actor around one folder, and the wording cases run each outcome in both
 * tenses.
 */
import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { RecoverOutcome } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { DeletedEntrySchema, RecoverySchema } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { deletedOutcomeLines, groupDeletedEntries, restoreOutcomeText } from "./deleted-groups.ts";

/**
 * The path doubles as the node id, so a child finds its folder by id: "Trip/b/c" gets the parent
 * "Trip/b" and the name "c", while "Trip" gets the parent "root". Seconds are turned into
 * nanoseconds as bigint.
 */
function deleted(path: string, revisionId: string, second: number, actorId = "maya") {
  const names = path.split("/");
  return create(DeletedEntrySchema, {
    path,
    revisionId,
    actorId,
    deletedAtNs: BigInt(second) * 1_000_000_000n,
    entry: { nodeId: path, parentNodeId: names.slice(0, -1).join("/") || "root", name: names.at(-1)! },
  });
}

test.each([
  [
    "a folder and what it held",
    [deleted("Trip", "1", 9), deleted("Trip/a", "1", 9), deleted("Trip/b/c", "1", 9)],
    ["Trip 3"],
  ],
  [
    "a folder that was emptied just before",
    [deleted("Trip", "2", 100), deleted("Trip/a", "1", 90)],
    ["Trip 2"],
  ],
  [
    "one that was emptied long before",
    [deleted("Trip", "2", 100), deleted("Trip/a", "1", 10)],
    ["Trip 1", "Trip/a 1"],
  ],
  [
    "one that somebody else removed",
    [deleted("Trip", "2", 100, "jonas"), deleted("Trip/a", "1", 90)],
    ["Trip 1", "Trip/a 1"],
  ],
])("%s", (_, entries, groups) => {
  // Gaps of 10 and 90 seconds lie on either side of the one-minute limit, and the "jonas" case
  // differs from the joined one by its actor alone.
  expect(groupDeletedEntries(entries).map(({ root, entries: all }) => `${root.path} ${all.length}`)).toEqual(
    groups,
  );
});

test.each([
  [RecoverOutcome.RESTORED, "Docs/a.md", "Comes back where it was.", "Back where it was."],
  [
    RecoverOutcome.RESTORED,
    "Old/Docs/a.md",
    "Comes back in Old › Docs, where its folder is now.",
    "Back in Old › Docs, where its folder is now.",
  ],
  [
    RecoverOutcome.RESTORED,
    "a.md",
    "Comes back in Zumo, where its folder is now.",
    "Back in Zumo, where its folder is now.",
  ],
  [
    RecoverOutcome.RENAMED,
    "Docs/a 2.md",
    "Comes back as “a 2.md”, since something newer has its name.",
    "Back as “a 2.md”, since something newer has its name.",
  ],
])("%i to %s", (outcome, path, before, after) => {
  expect(restoreOutcomeText({ outcome, path }, "Docs/a.md", "Zumo", false)).toBe(before);
  expect(restoreOutcomeText({ outcome, path }, "Docs/a.md", "Zumo", true)).toBe(after);
});

test("what stays lost inside a folder is told", () => {
  const [group] = groupDeletedEntries([
    deleted("Trip", "1", 9),
    deleted("Trip/a", "1", 9),
    deleted("Trip/b", "1", 9),
  ]);
  // The time has to equal second 9 from the entries above, because recoveries are matched by time
  // and node id together.
  const recoveries = ["Trip", "Trip/a", "Trip/b"].map((nodeId) =>
    create(RecoverySchema, {
      record: { nodeId, deletedAtNs: 9_000_000_000n },
      outcome: nodeId === "Trip" ? RecoverOutcome.RESTORED : RecoverOutcome.UNREADY,
      path: nodeId,
    }),
  );
  // The folder itself is restored, so the two unready children are what the count of 2 covers.
  expect(deletedOutcomeLines([group!], recoveries, "Zumo", true)).toMatchObject([
    { name: "Trip", words: "Back where it was. 2 items inside can’t come back." },
  ]);
});

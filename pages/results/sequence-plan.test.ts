/*
 * Checks how a video's path is read as a cut of a sequence, and how a patchy plan still turns into
 * chapters.
 */
import { expect, test } from "vitest";
import { sequenceCutOf } from "~/pages/threads/work/sequence-cut.ts";
import { chaptersOf, parseSequencePlan } from "./sequence-plan.ts";

test.each([
  ["/x/previz/previz.MOV", { folder: "/x/", role: "previz", part: "" }],
  ["x/Previz/PREVIZ.mp4", { folder: "x/", role: "previz", part: "" }],
  ["x/final/v2/sequence.mp4", { folder: "x/", role: "final", part: "" }],
  ["x/final/v2/p1.mp4", { folder: "x/", role: "part", part: "p1" }],
  ["x/final/sequence.mp4", undefined],
  ["x/previz/previz.png", undefined],
])("%s is a cut of a sequence: %j", (path, cut) => {
  expect(sequenceCutOf(path)).toEqual(cut);
});

test("a plan that was only partly written still gives the chapters of the whole and of each part", () => {
  // With no shots the beats count instead. The text among them is skipped but keeps its place, so
  // the last beat gets number 4.
  const plan = parseSequencePlan({
    title: 7,
    shots: [],
    beats: [
      { title: "Table", start_s: 4 },
      "nothing",
      { id: "cup", index: 9, title: "Cup" },
      { start_s: "2" },
    ],
    parts: [
      { id: "a", end_s: 4 },
      { start_s: 4.0005, end_s: 6 },
    ],
  })!;
  expect(plan.title).toBe("");
  // A start that is missing or written as text reads as 0. Two beats tie there, and the stable
  // sort leaves Cup first.
  expect(chaptersOf(plan, "/x/previz/previz.mp4")).toEqual([
    { start: 0, title: "Cup", number: 9 },
    { start: 0, title: "", number: 4 },
    { start: 4, title: "Table", number: 1 },
  ]);
  // The second part has no id and becomes p2. It starts at 4.0005, and the tolerance of 0.001
  // still lets in the beat at 4, whose start of -0.0005 is raised to 0.
  expect(chaptersOf(plan, "/x/final/v1/p2.mp4")).toEqual([{ start: 0, title: "Table", number: 1 }]);
  expect(chaptersOf(plan, "/x/final/v1/other.mp4")).toBeUndefined();
  expect(parseSequencePlan({ title: "Empty", shots: [] })).toBeUndefined();
});

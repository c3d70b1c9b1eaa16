import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { PresentedFileSchema, WorkSchema, WorkState } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { effectiveWorkState, provenanceText, workWords } from "./work-words.ts";

const cup = { costNanousd: 40_000_000n };

test.each<[Omit<MessageInitShape<typeof WorkSchema>, "$typeName">, boolean, string]>([
  [{ state: WorkState.RUNNING, fileCount: 3 }, true, "2 of 3 made · 80 credits so far"],
  [{ state: WorkState.RUNNING, fileCount: 3 }, false, "2 of 3 made · Stopped"],
  [
    { state: WorkState.DONE, madeCount: 3, spent: { nanousd: 120_000_000n, unpricedCount: 1 } },
    false,
    "Made 3 files · at least 120 credits",
  ],
  [{ state: WorkState.FAILED, failedStep: "Draw" }, false, "Draw didn’t work"],
  [{ stateText: "Cooling down" }, true, "Cooling down"],
])("a run %o in a turn that goes on: %s, is told as “%s”", (init, live, words) => {
  const work = create(WorkSchema, init);
  const told = workWords(work, effectiveWorkState(work, live), [cup, cup]);
  expect(told.replaceAll("\u00a0", " ")).toBe(words);
});

test.each<[Omit<MessageInitShape<typeof PresentedFileSchema>, "$typeName">, string]>([
  [{ relation: "edit" }, "Edited"],
  [{ relation: "edit", edited: "/a/cup.png" }, "Edited from cup.png"],
  [{ relation: "from", sources: [] }, "New"],
  [{ relation: "from", sources: [{ path: "a.png" }], sourceCount: 1 }, "Made from a.png"],
  [
    { relation: "from", sources: [{ path: "a.png" }, { path: "b.png" }], sourceCount: 2 },
    "Made from a.png and b.png",
  ],
  [
    { relation: "from", sources: [{ path: "a.png" }, { path: "b.png" }], sourceCount: 5 },
    "Made from a.png and 4 more",
  ],
])("a file %o was “%s”", (init, words) => {
  expect(provenanceText(create(PresentedFileSchema, init))).toBe(words);
});

import { expect, test } from "vitest";
import { followGrowth, type Measurement } from "./follow-growth.ts";

const before: Measurement = {
  overflow: 600,
  head: { row: "message", top: 500 },
  last: { row: "answer", top: 900 },
};

test.each<[string, Partial<Measurement>, number, { position: number; room: number }]>([
  ["the answer grows", { overflow: 700 }, 0, { position: 600, room: 0 }],
  [
    "a picture above the view loads",
    { overflow: 700, head: { row: "message", top: 600 }, last: { row: "answer", top: 1000 } },
    0,
    { position: 700, room: 0 },
  ],
  [
    "a step unfolds above the answer",
    { overflow: 650, last: { row: "answer", top: 950 } },
    0,
    { position: 650, room: 0 },
  ],
  [
    "it unfolds into room that was left",
    { overflow: 650, last: { row: "answer", top: 950 } },
    80,
    { position: 600, room: 30 },
  ],
  ["the status below goes away", { overflow: 560 }, 0, { position: 600, room: 40 }],
  [
    "the answer itself goes",
    { overflow: 500, last: { row: "question", top: 800 } },
    0,
    { position: 600, room: 100 },
  ],
  [
    "an earlier card goes, as a new one comes below the answer",
    { overflow: 560, head: { row: "message", top: 400 }, last: { row: "card", top: 1000 } },
    0,
    { position: 500, room: 0 },
  ],
])("when %s, what stands at the end stays in its place", (_, change, room, expected) => {
  const followed = followGrowth(before, { ...before, ...change }, { scrollTop: 600, room });
  expect(followed).toMatchObject(expected);
});

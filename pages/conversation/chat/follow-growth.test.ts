import { expect, test } from "vitest";
import { followGrowth, type Measurement } from "./follow-growth.ts";

const before: Measurement = { scrollTop: 600, overflow: 600, last: { row: "answer", top: 900 } };

test.each<
  [string, Partial<Measurement>, { growthAbove?: number; room?: number }, { position: number; room: number }]
>([
  ["the answer grows", { overflow: 700 }, {}, { position: 600, room: 0 }],
  [
    "a picture above the view loads",
    { overflow: 700, last: { row: "answer", top: 1000 } },
    { growthAbove: 100 },
    { position: 700, room: 0 },
  ],
  [
    "a step unfolds above the answer",
    { overflow: 650, last: { row: "answer", top: 950 } },
    {},
    { position: 650, room: 0 },
  ],
  [
    "it unfolds into room that was left",
    { overflow: 650, last: { row: "answer", top: 950 } },
    { room: 80 },
    { position: 600, room: 30 },
  ],
  // The browser has moved the view up with the content's end.
  ["the status below goes away", { scrollTop: 560, overflow: 560 }, {}, { position: 600, room: 40 }],
  [
    "the answer itself goes",
    { scrollTop: 500, overflow: 500, last: { row: "question", top: 800 } },
    {},
    { position: 600, room: 100 },
  ],
])(
  "when %s, what stands at the end stays in its place",
  (_, change, { growthAbove = 0, room = 0 }, expected) => {
    expect(followGrowth(before, { ...before, ...change }, { growthAbove, room })).toMatchObject(expected);
  },
);

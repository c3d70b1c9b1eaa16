import { expect, test } from "vitest";
import { chapterIndexAt, chapterLabel, chaptersWithin } from "./chapters.ts";

const chapters = [
  { start: 5, title: "Cups" },
  { start: 10, title: "Table", number: 7 },
  { start: 20, title: "End" },
];

test("only chapters that begin within the video count, and times find theirs", () => {
  expect(chaptersWithin(chapters, 0)).toHaveLength(3);
  const used = chaptersWithin(chapters, 20);
  expect(used).toHaveLength(2);
  const labels = [0, 9.998, 9.9995, 15].map((time) => chapterLabel(used, chapterIndexAt(used, time)));
  expect(labels).toEqual(["1 Cups", "1 Cups", "7 Table", "7 Table"]);
});

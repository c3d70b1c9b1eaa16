import { expect, test } from "vitest";
import { dayLabelText } from "./day-label.ts";
import { splitMarkdownBlocks } from "./markdown-blocks.ts";
import { memoryChangeText, parseMemoryChange } from "./memory-change.ts";

test.each([
  ["Thu Jan 02 2025", "Today"],
  ["Fri Jan 03 2025", "Today"],
  ["Wed Jan 01 2025", "Yesterday"],
  ["Fri Dec 27 2024", "Friday 27th"],
  ["Thu Dec 26 2024", "Thursday 26th December 2024"],
  ["Sun Dec 22 2024", "Sunday 22nd December 2024"],
  ["Wed Dec 11 2024", "Wednesday 11th December 2024"],
])("%s is %s to who reads it on 2 January 2025", (date, label) => {
  expect(dayLabelText(date, "Thu Jan 02 2025")).toBe(label);
});

test("a day further back in the same year is told without the year, also over a change of the clocks", () => {
  expect(dayLabelText("Sat Mar 01 2025", "Wed Apr 02 2025")).toBe("Saturday 1st March");
});

test.each([
  ["one\n\n\ntwo\nthree\n", ["one", "two\nthree"]],
  ["```js\na\n\nb\n```\n\nc", ["```js\na\n\nb\n```", "c"]],
  ["````\n```\n\nstill code\n````\n\nend", ["````\n```\n\nstill code\n````", "end"]],
  ["~~~\nopen\n\n```\n\ncode", ["~~~\nopen\n\n```\n\ncode"]],
  ["1. one\n\n2. two\n\n   more\n\nend", ["1. one\n\n2. two\n\n   more", "end"]],
  ["", []],
])("%j is cut where its parts are drawn alone", (text, blocks) => {
  expect(splitMarkdownBlocks(text)).toEqual(blocks);
});

test.each([
  [{ status: "remembered", name: "wood", description: "Likes oak" }, false, "Remembered: Likes oak"],
  [{ status: "remembered", name: "wood", description: "Likes oak" }, true, "Forgot: Likes oak"],
  [{ status: "forgotten", name: "wood", description: "Likes oak" }, true, "Remembered: Likes oak"],
  [
    { status: "remembered", name: "film-pace", description: "Slow", owner: "Jonas", updated: true },
    true,
    "Restored the earlier version of Film pace for Jonas",
  ],
])("a memory that %j, undone: %s, reads %s", (result, undone, text) => {
  expect(memoryChangeText(parseMemoryChange(JSON.stringify(result))!, undone)).toBe(text);
});

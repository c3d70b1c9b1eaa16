import { expect, test } from "vitest";
import { type FileSelection, selectionReducer, topmostPaths, updateSelection } from "./selection.ts";

const items = ["a", "b", "c", "d"].map((id) => ({ id }));
const plain = { shiftKey: false, metaKey: false, ctrlKey: false };
const shift = { ...plain, shiftKey: true };
const command = { ...plain, metaKey: true };

function selected(ids: string, anchor?: string, repositoryId = "r"): FileSelection {
  return { repositoryId, ids: new Set(ids), anchor };
}

test.each([
  ["a click selects one", selected("ab", "a"), "c", plain, selected("c", "c")],
  ["with Shift a range joins", selected("a", "c"), "d", shift, selected("acd", "c")],
  ["backwards, too", selected("c", "c"), "a", shift, selected("cab", "c")],
  [
    "with Shift a key selects just the range",
    selected("ad", "b"),
    "c",
    { ...shift, key: true },
    selected("bc", "b"),
  ],
  ["a lost anchor begins anew", selected("x", "x"), "b", shift, selected("b", "b")],
  ["with Command one joins", selected("a", "a"), "c", command, selected("ac", "c")],
  ["or leaves, and stays the anchor", selected("a", "a"), "a", command, selected("", "a")],
  ["another repository's selection is none", selected("ab", "a", "other"), "c", shift, selected("c", "c")],
] as const)("%s", (_, before, id, event, after) => {
  expect(selectionReducer(before, "r", { id }, event, items)).toEqual(after);
});

test.each([
  ["replace", selected("ab", "a"), "cd", selected("cd", "c")],
  ["add", selected("ab", "a"), "bc", selected("abc", "b")],
  ["toggle", selected("ab", "a"), "bc", selected("ac", "b")],
  ["toggle", selected("ab", "a"), "", selected("ab", "a")],
  ["add", selected("ab", "a", "other"), "c", selected("c", "c")],
] as const)("%s several", (mode, before, ids, after) => {
  expect(updateSelection(before, "r", mode, ids.split(""))).toEqual(after);
});

test("selecting nothing where nothing is selected changes nothing", () => {
  const before = selected("");
  expect(updateSelection(before, "r", "replace", [])).toBe(before);
});

test("what lies in a folder of the list goes with it", () => {
  expect(topmostPaths(["/a", "/a/b", "/a/c/d", "/ab"])).toEqual(["/a", "/ab"]);
});

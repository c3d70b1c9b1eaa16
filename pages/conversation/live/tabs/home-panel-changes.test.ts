/*
 * Runs the panel's changes on plain search objects. Each change returns only the fields it
 * touches, so some tests spread it over the earlier view, as a caller would.
 */
import { expect, test } from "vitest";
import { withFileTab, withFinder, withoutTab, withRenamedTabs, withTabOrder } from "./home-panel-changes.ts";
import type { HomePanelSearch } from "./home-search.ts";

test("the panel keeps the last 12 tabs, and the Finder before them", () => {
  let view: HomePanelSearch = {};
  for (let file = 1; file <= 13; file++) view = { ...view, ...withFileTab(view, `/${file}`) };
  expect(view.files).toHaveLength(12);
  expect(view).toMatchObject({ file: "/13", side: "open" });
  expect(view.files?.[0]).toBe("/2");
  // The Finder goes in front of a full panel, so the cut falls at the other end and "/13" loses
  // its place.
  const { files } = withFinder(view);
  expect(files?.[0]).toBe("files:");
  expect(files?.at(-1)).toBe("/12");
});

test.each([
  ["the active tab leaves the last one active", "/b", "/b", ["/a", "/c"], "/c"],
  ["another tab leaves it as it is", "/a", "/b", ["/b", "/c"], "/b"],
])("closing %s", (_, closed, file, files, active) => {
  expect(withoutTab({ files: ["/a", "/b", "/c"], file }, closed)).toEqual({ files, file: active });
});

test("closing the last tab closes the panel", () => {
  // The closed fields must be present as undefined: if they were left out, the spread would keep
  // "open" and true.
  const left = {
    files: ["/a"],
    file: "/a",
    side: "open",
    wide: true,
    ...withoutTab({ files: ["/a"] }, "/a"),
  };
  expect(Object.values(left).filter((value) => value !== undefined)).toEqual([]);
});

test("a moved file keeps its tab", () => {
  // "/a" becomes "/b", which is open already, so the two merge where the first stood.
  const rename = (key: string) => (key === "/a" ? "/b" : key);
  expect(withRenamedTabs({ files: ["/a", "/b", "/c"], file: "/a" }, rename)).toEqual({
    files: ["/b", "/c"],
    file: "/b",
  });
});

test("a new order loses no tab that opened meanwhile, and brings none back", () => {
  expect(withTabOrder({ files: ["/a", "/b", "/new"] }, ["/b", "/closed", "/a"])).toEqual({
    files: ["/b", "/a", "/new"],
  });
});

/*
 * Checks which unsaved edits get a tab of their own. The edits live in a store outside the panel,
 * so the test fills that store as well as the set of keys.
 */
import { expect, test } from "vitest";
import { dropUnsavedEdit, putUnsavedEdit } from "~/pages/repositories/unsaved-edits.ts";
import { emptyPanel, finderTab, type Tab, tabKey } from "./side-panel.ts";
import { withUnsavedFiles } from "./unsaved-tabs.ts";

test("unsaved edits that an earlier page left have a tab beside the chat of their files, and only one", () => {
  const open: Tab = { kind: "file", path: "/Brief.md", repositoryId: "space" };
  const panel = { ...emptyPanel, tabs: [finderTab, open], active: open };
  // The first file has a tab already, the second needs one, and the third belongs to another
  // repository.
  const unsaved = new Set(["space:/Brief.md", "space:/Film/Notes.md", "own:/Mine.md"]);
  for (const key of unsaved) putUnsavedEdit(key, { text: "Typed", admissionId: "" });
  const { tabs, active } = withUnsavedFiles(panel, "space", unsaved);
  const left: Tab = { kind: "file", path: "/Film/Notes.md", repositoryId: "space" };
  expect(tabs.map(tabKey)).toEqual([finderTab, open, left].map(tabKey));
  expect(active).toBe(open);
  expect(withUnsavedFiles(emptyPanel, "own", unsaved, true).tabs.map(tabKey)).toEqual(["/Mine.md"]);
  // The file was moved since the panel was drawn.
  dropUnsavedEdit("own:/Mine.md");
  // The set still lists the key, but the store has dropped it. With nothing to add, the same panel
  // object comes back.
  expect(withUnsavedFiles(emptyPanel, "own", unsaved, true)).toBe(emptyPanel);
});

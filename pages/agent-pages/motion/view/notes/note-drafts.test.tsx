import { renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { tellFilesMoved } from "~/pages/repositories/files-moved.ts";
import { pointAt } from "../open-form.ts";
import type { Selection } from "../selection.ts";
import {
  draftAt,
  keepNoteDraft,
  pieceKeyOf,
  settleStored,
  storeNoteDraft,
  useNoteDrafts,
} from "./note-drafts.ts";

const element = (id: string): Selection => ({
  kind: "element",
  el: { id, name: id, seg: "a", kind: "text" },
});
const pin = (x: number): Selection => ({ kind: "pin", x, y: 0 });

test.each<readonly [string, Selection, Selection, boolean, boolean]>([
  ["the same element, at another moment, has them again", element("line"), element("line"), false, true],
  ["another element has words of its own", element("line"), element("cup"), false, false],
  ["the next pin goes on with them, wherever it is", pin(1), pin(2), false, true],
  ["those that couldn't be kept wait for their own form", element("line"), element("line"), true, false],
])("words that were left: %s", (_, left, next, isReturned, isFound) => {
  const draft = { id: "a", text: "Larger", pointing: pointAt(left, 1), isReturned };
  expect(draftAt([draft], pointAt(next, 2))).toBe(isFound ? draft : undefined);
  expect(draftAt([draft], { ...pointAt(next, 2), noteId: "a" })).toBe(draft);
});

test("words that were left go along when somebody renames their piece", () => {
  const [before, after] = ["launch", "opening"].map((name) => pieceKeyOf("own", `motion/${name}`));
  keepNoteDraft(before!, { id: "a", text: "Larger" });
  const move = { nodeId: "piece", from: "/motion/launch", to: "/motion/opening" };
  tellFilesMoved({ workspaceId: "", repoId: "own" }, [move], () => false);
  expect([before!, after!].map(textsAt)).toEqual([[], ["Larger"]]);
});

test("what a page was storing when it died comes back, unless it is among the notes", () => {
  const stored = [
    ["a", "Larger "],
    ["b", "Slower"],
    ["c", "Softer still"],
  ] as const;
  for (const [id, text] of stored) keepNoteDraft("piece", { id, text, storedBy: "an earlier page" });
  storeNoteDraft("piece", { id: "d", text: "Blue" });
  expect(textsAt("piece")).toEqual([]);
  settleStored("piece", [
    { id: "a", text: "Larger" },
    { id: "c", text: "Softer" },
  ]);
  expect(textsAt("piece")).toEqual(["Slower", "Softer still"]);
});

function textsAt(key: string): readonly string[] {
  return renderHook(() => useNoteDrafts(key)).result.current.map(({ text }) => text);
}

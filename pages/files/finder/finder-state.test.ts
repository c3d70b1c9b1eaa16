import { expect, test } from "vitest";
import { changeFinder, type FinderChange, firstFinderState, idAfter, targetsOf } from "./finder-state.ts";
import { emptySelection } from "./selection.ts";

const items = ["/Film/a.png", "/Film/b.png", "/Film/c.png", "/Film/Takes"].map((id) => ({ id }));

function press(id: string, keys: { shiftKey?: boolean; metaKey?: boolean } = {}): FinderChange {
  const event = { shiftKey: false, metaKey: false, ctrlKey: false, ...keys };
  return { type: "press", repositoryId: "own", id, event, items };
}

const [a, b, c, takes] = items.map(({ id }) => id) as [string, string, string, string];
const add = { metaKey: true };
const found = { type: "search", search: { text: "cups", entered: "" } } as const;

test.each<[string, readonly FinderChange[], pressed: string | undefined, targets: readonly string[]]>([
  ["a file that is pressed alone", [press(a)], undefined, [a]],
  ["all that are selected, from one of them", [press(a), press(c, add)], c, [a, c]],
  ["only the one that isn’t selected", [press(a), press(b, add)], c, [c]],
  ["a range", [press(a), press(c, { shiftKey: true })], undefined, [a, b, c]],
  ["not what has moved away", [press(a), { type: "moved" }, press(b, add)], undefined, [b]],
  [
    "a file under its new name",
    [press(a), { type: "renamed", from: a, to: "/Film/z.png" }],
    undefined,
    ["/Film/z.png"],
  ],
  [
    "not a file that somebody else renames",
    [press(b), { type: "renamed", from: a, to: "/Film/z.png" }],
    undefined,
    [b],
  ],
  [
    "what lies in a folder with a new name",
    [press(a), { type: "renamed", from: "/Film", to: "/Old" }],
    undefined,
    ["/Old/a.png"],
  ],
  ["not what is deleted", [press(a), press(b, add), { type: "deleted", path: a }], undefined, [b]],
  ["nothing of the folder before", [press(a), { type: "go", folder: "/Film/Takes" }], undefined, []],
  [
    "what lies in the folder that opens",
    [press(a), press(takes, add), { type: "go", folder: "/Film" }],
    undefined,
    [a, takes],
  ],
  ["nothing behind search results", [press(a), found], undefined, []],
  ["a file of the tree beside search results", [press(a), press(b, add), found], b, [b]],
  [
    "only what can still be seen",
    [press(a), press(b, add), { type: "seen", isSeen: (id) => id === b }],
    undefined,
    [b],
  ],
  [
    "not what is selected in another place",
    [{ ...press(a), repositoryId: "shared" } as FinderChange],
    undefined,
    [],
  ],
  [
    "what a band adds to what was selected before",
    [
      { type: "band", mode: "add", ids: [b], from: { repositoryId: "own", ids: new Set([a]) } },
      { type: "band", mode: "add", ids: [c], from: { repositoryId: "own", ids: new Set([a]) } },
    ],
    undefined,
    [a, c],
  ],
])("a command applies to %s", (_, changes, pressed, targets) => {
  const first = firstFinderState("own", "/");
  expect(targetsOf(changes.reduce(changeFinder, first), pressed)).toEqual(targets);
});

test("a folder that opens ends the search, and what changes nothing draws nothing anew", () => {
  const searched = changeFinder(firstFinderState("own", "/"), found);
  expect(changeFinder(searched, { type: "go", folder: "/Film" }).search.text).toBe("");
  for (const change of [
    { type: "clear" },
    { type: "deleted", path: a },
    { type: "go", folder: "/" },
  ] as const)
    expect(changeFinder(searched, change)).toBe(searched);
  expect(searched.selection).toBe(emptySelection);
});

test("a new name leaves the keyboard on its file, in the list and in the tree", () => {
  const first = firstFinderState("own", "/Film");
  const renamed = { type: "renamed", from: "/Film", to: "/Old" } as const;
  for (const [part, before, after] of [
    ["list", a, "/Old/a.png"],
    ["tree", `own:${a}`, "own:/Old/a.png"],
    ["tree", `shared:${a}`, `shared:${a}`],
  ] as const)
    expect(changeFinder({ ...first, current: { part, id: before } }, renamed).current.id).toBe(after);
});

test.each<[string, id: string, now: readonly string[], next: string]>([
  ["the next one", b, [a, c, takes], c],
  ["the next one that is still there, whatever has come", b, ["/Film/aa.png", a, takes], takes],
  ["the last one, at the end", takes, [a, b], b],
  ["nothing in an empty folder", b, [], ""],
])("what is gone leaves the keyboard to %s", (_, id, now, next) => {
  expect(idAfter(id, [a, b, c, takes], now)).toBe(next);
});

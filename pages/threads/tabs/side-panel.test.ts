import { expect, test } from "vitest";
import {
  changePanel,
  type ChatFiles,
  findTab,
  openFinder,
  openingOf,
  type PanelChange,
  parseTab,
  type PanelState,
  tabKey,
} from "./side-panel.ts";

const taskId = "5f0c1f0e-6f1c-4a6e-9c1d-0123456789ab";
const results = `task:${taskId}`;

/** A panel with these tabs. */
function panelWith(keys: readonly string[], active = keys.at(-1)): PanelState {
  const tabs = keys.map((key) => parseTab(key)!);
  return { tabs, active: findTab(tabs, active ?? ""), isOpen: true, isWide: false, browse: {} };
}

const noEdits = () => false;

function open(key: string): PanelChange {
  return { type: "open", tab: parseTab(key)! };
}

const numbered = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => `/${from + index}`);

interface Case {
  readonly tabs: readonly string[];
  readonly active?: string;
  readonly change: PanelChange;
  readonly unsaved?: readonly string[];
  readonly keys: readonly string[];
  readonly shows: string | undefined;
}

test.each<readonly [string, Case]>([
  ["a new tab stands last", { tabs: ["/a"], change: open("/b"), keys: ["/a", "/b"], shows: "/b" }],
  ["the Finder stands first", { tabs: ["/a"], change: openFinder, keys: ["files:", "/a"], shows: "files:" }],
  [
    "the panel comes back with the Finder beside what it showed",
    { tabs: ["/a"], change: { type: "expand" }, keys: ["files:", "/a"], shows: "/a" },
  ],
  [
    "the Finder comes back as the tab that it was",
    {
      tabs: ["files:", "/a"],
      active: "files:",
      change: { type: "expand" },
      keys: ["files:", "/a"],
      shows: "files:",
    },
  ],
  [
    "a thirteenth file takes the place of the oldest, and never of the Finder",
    {
      tabs: ["files:", ...numbered(1, 12)],
      change: open("/13"),
      keys: ["files:", ...numbered(2, 13)],
      shows: "/13",
    },
  ],
  [
    "a tab with unsaved edits stays while another can go",
    {
      tabs: numbered(1, 12),
      change: open("/13"),
      unsaved: ["/1"],
      keys: ["/1", ...numbered(3, 13)],
      shows: "/13",
    },
  ],
  [
    "closing the active tab shows the last one",
    {
      tabs: ["/a", "/b", "/c"],
      active: "/b",
      change: { type: "close", key: "/b" },
      keys: ["/a", "/c"],
      shows: "/c",
    },
  ],
  [
    "closing another tab changes nothing else",
    {
      tabs: ["/a", "/b", "/c"],
      active: "/a",
      change: { type: "close", key: "/b" },
      keys: ["/a", "/c"],
      shows: "/a",
    },
  ],
  [
    "a page that somebody else has made anew keeps its tab",
    {
      tabs: ["/a", "ui:chat:ui/menu.html", "/b"],
      change: open("ui:task:/ui/menu.html"),
      keys: ["/a", "ui:task:/ui/menu.html", "/b"],
      shows: "ui:task:/ui/menu.html",
    },
  ],
  [
    "a moved file keeps its tab, and two that become one file share it",
    {
      tabs: ["/a", "/b", "/c"],
      active: "/a",
      change: { type: "rename", rename: (key) => (key === "/a" ? "/b" : key) },
      keys: ["/b", "/c"],
      shows: "/b",
    },
  ],
  [
    "a new order loses no tab that opened meanwhile, and brings none back",
    {
      tabs: ["/a", "/b", "/new"],
      change: { type: "reorder", keys: ["/b", "/closed", "/a"] },
      keys: ["/b", "/a", "/new"],
      shows: "/new",
    },
  ],
])("%s", (_, { tabs, active, change, unsaved = [], keys, shows }) => {
  const after = changePanel(panelWith(tabs, active), change, (key) => unsaved.includes(key));
  expect(after.tabs.map(tabKey)).toEqual(keys);
  expect(after.active && tabKey(after.active)).toBe(shows);
  expect(after.active && after.tabs.includes(after.active)).toBe(true);
});

test("closing the last tab closes the panel, and the Finder opens it again", () => {
  const closed = changePanel({ ...panelWith(["/a"]), isWide: true }, { type: "close", key: "/a" }, noEdits);
  expect(closed).toMatchObject({ tabs: [], active: undefined, isOpen: false, isWide: false });
  expect(changePanel(closed, openFinder, noEdits)).toMatchObject({
    active: { kind: "finder" },
    isOpen: true,
  });
});

test("a task's results keep what was picked in them, until something else is", () => {
  const pick = { output: "/a.png", turn: "t", result: undefined };
  let panel = changePanel(
    panelWith(["/a"]),
    { type: "open", tab: { kind: "results", taskId, pick } },
    noEdits,
  );
  for (const change of [
    { type: "collapse" },
    openFinder,
    { type: "select", key: results },
    open(results),
  ] satisfies readonly PanelChange[])
    panel = changePanel(panel, change, noEdits);
  expect(panel.active).toEqual({ kind: "results", taskId, pick });
  const other = { result: "save" };
  const picked = { type: "pick", tab: { kind: "results", taskId, pick: other } } as const;
  expect(changePanel(panel, picked, noEdits).active).toEqual(picked.tab);
});

const chat: ChatFiles = {
  place: "space",
  repositoryId: "r",
  pages: [{ path: "ui/menu.html", sessionId: "s", revisionId: "1" }],
  made: [
    { path: "/out/cup.png", taskId, turnId: "first", seq: 10n },
    { path: "/out/vase.png", taskId, turnId: "first", seq: 10n },
    { path: "/out/jug.png", taskId, turnId: "first", seq: 10n },
    { path: "/out/cup.png", taskId, turnId: "second", seq: 20n },
    { path: "/out/vase.png", taskId: "", turnId: "own", seq: 30n },
  ],
};
const fileTab = (name: string) => ({ kind: "file", path: `/out/${name}`, repositoryId: "r" });
const resultOf = (output: string, turn: string) => ({
  tab: { kind: "results", taskId, pick: { output, turn, result: undefined } },
});

test.each([
  ["a presented page", { path: "/ui/menu.html" }, { tab: { kind: "page", sessionId: "s", revisionId: "" } }],
  [
    "the newest that a task made",
    { path: "workspace/out/cup.png", seq: 25n },
    resultOf("/out/cup.png", "second"),
  ],
  ["what a task is yet to tell of", { path: "out/jug.png", seq: 5n }, resultOf("/out/jug.png", "first")],
  ["a file that a task has made anew since", { path: "out/cup.png", seq: 15n }, { tab: fileTab("cup.png") }],
  [
    "a file that the chat's agent has changed",
    { path: "out/vase.png", seq: 35n },
    { tab: fileTab("vase.png") },
  ],
  ["a file that a person named", { path: "out/cup.png" }, { tab: fileTab("cup.png") }],
  [
    "a folder",
    { path: "out/" },
    { tab: { kind: "finder" }, browse: { project: "space", folder: "/", file: "/out" } },
  ],
])("a name opens %s", (_, name, opened) => {
  expect(openingOf(name, chat)).toMatchObject({ type: "open", ...opened });
});

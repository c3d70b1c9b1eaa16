import { expect, test } from "vitest";
import { type FileEntry, placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { type TreeReading, treeNodes } from "./tree-nodes.ts";

const own = { id: "mine", name: "Zumo", repositoryId: "own" };
const shared = { id: "library", name: "Shared", repositoryId: "shared" };

function entry(path: string, more: Partial<FileEntry> = {}): FileEntry {
  return { ...placeholderFileEntry("w", path), ...more };
}

const folder = (path: string) => entry(path, { directory: true, content: undefined });
const kit = entry("/Cup.kit", { directory: true, content: undefined, kit: {} as FileEntry["kit"] });

function reading(files: readonly FileEntry[] | undefined, more: Partial<TreeReading> = {}): TreeReading {
  return { folder: folder("/"), files, failure: "", isFetching: false, retry: () => {}, ...more };
}

function rows(readings: Readonly<Record<string, TreeReading>>, at = "/", closed: readonly string[] = []) {
  return treeNodes({
    places: [own, shared],
    repositoryId: "own",
    folder: at,
    overrides: new Map(closed.map((key) => [key, false])),
    readings: new Map(Object.entries(readings)),
  }).map((node) => {
    const name = node.kind === "file" ? node.file.name : node.label;
    const state =
      node.kind === "folder" && (node.isBusy ? "…" : node.retry ? "!" : node.isExpanded ? "-" : "+");
    return `${"  ".repeat(node.level - 1)}${state || " "} ${name} ${node.at}/${node.size}`;
  });
}

const top = reading([entry("/a.md"), folder("/Film"), kit]);

test.each([
  [
    "opens on the way to the folder on screen; a kit holds nothing",
    rows({ "own:/": top, "own:/Film": reading([folder("/Film/Takes")]) }, "/Film/Takes"),
    ["- Zumo 1/2", "  - Film 1/3", "    … Takes 1/1", "    a.md 2/3", "    Cup.kit 3/3", "+ Shared 2/2"],
  ],
  [
    "stays closed where the person has closed it",
    rows({ "own:/": top }, "/Film", ["own:/"]),
    ["+ Zumo 1/2", "+ Shared 2/2"],
  ],
  [
    "says that a place can’t be read",
    rows({ "own:/": reading(undefined, { folder: undefined, failure: "The connection was lost." }) }),
    ["! Zumo 1/2", "+ Shared 2/2"],
  ],
  [
    "ends a long folder with the way to the rest",
    rows({ "own:/": reading([entry("/a.md")], { more: () => {} }) }),
    ["- Zumo 1/2", "    a.md 1/2", "    Load more 2/2", "+ Shared 2/2"],
  ],
  [
    "ends a folder that can’t be read with another try",
    rows({ "own:/": reading(undefined, { failure: "The connection was lost." }) }),
    ["- Zumo 1/2", "    Try again 1/1", "+ Shared 2/2"],
  ],
])("the tree %s", (_, shown, expected) => {
  expect(shown).toEqual(expected);
});

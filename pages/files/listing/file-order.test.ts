import { expect, test } from "vitest";
import { type FileEntry, placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { orderFiles } from "./file-order.ts";

function file(name: string, sizeBytes: number, day: number): FileEntry {
  const entry = placeholderFileEntry("w", `/${name}`);
  return {
    ...entry,
    updatedAt: new Date(2026, 0, day),
    content: { ...entry.content!, sizeBytes: BigInt(sizeBytes) },
  };
}

function folder(name: string, more: Partial<FileEntry> = {}): FileEntry {
  return { ...placeholderFileEntry("w", `/${name}`), content: undefined, directory: true, ...more };
}

const files = [
  file("Take 10.mp4", 30, 1),
  file("Take 9.mp4", 10, 3),
  file("notes.md", 20, 2),
  folder("Zebra"),
  folder("Script", { skill: true }),
  file("cup.PNG", 10, 4),
];

test.each([
  [{ sort: "name" }, "Zebra, cup.PNG, notes.md, Script, Take 9.mp4, Take 10.mp4"],
  [{ sort: "name", reverse: true }, "Zebra, Take 10.mp4, Take 9.mp4, Script, notes.md, cup.PNG"],
  [{ sort: "modified" }, "Zebra, cup.PNG, Take 9.mp4, notes.md, Take 10.mp4, Script"],
  [{ sort: "size" }, "Zebra, Take 10.mp4, notes.md, cup.PNG, Take 9.mp4, Script"],
  [{ kind: "folders" }, "Zebra"],
  [{ kind: "images" }, "cup.PNG"],
  [{ kind: "video" }, "Take 9.mp4, Take 10.mp4"],
  [{ kind: "documents" }, "notes.md"],
] as const)("%j shows %s", (view, names) => {
  const shown = orderFiles(files, { kind: "all", sort: "name", reverse: false, ...view });
  expect(shown.map(({ name }) => name).join(", ")).toBe(names);
});

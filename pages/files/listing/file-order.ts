import { compareNames } from "~/pages/base/compare-names.ts";
import { patternOf } from "~/pages/base/file-types.ts";
import type { BrowseView } from "~/pages/repositories/browse-view.ts";
import { type FileEntry, isPlainFolder } from "~/pages/repositories/file-entry.ts";
import { fileKindLabel } from "~/pages/repositories/kinds/kind-label.ts";

const pictureName = patternOf("filtered", "image/");
const videoName = patternOf("filtered", "video/");

const filters: Readonly<Record<BrowseView["kind"], (file: FileEntry) => boolean>> = {
  all: () => true,
  folders: isPlainFolder,
  images: ({ name }) => pictureName.test(name),
  video: ({ name }) => videoName.test(name),
  documents: ({ name, directory }) => !directory && !pictureName.test(name) && !videoName.test(name),
};

const orders: Readonly<Record<BrowseView["sort"], (one: FileEntry, other: FileEntry) => number>> = {
  name: () => 0,
  modified: (one, other) => timeOf(other) - timeOf(one),
  size: (one, other) => sizeOf(other) - sizeOf(one),
  kind: (one, other) => compareNames(fileKindLabel(one), fileKindLabel(other)),
};

/** The files that a view shows, as it orders them. Folders stand first whichever way the rest goes. */
export function orderFiles(
  files: readonly FileEntry[],
  { kind, sort, reverse }: Pick<BrowseView, "kind" | "sort" | "reverse">,
): readonly FileEntry[] {
  const compare = orders[sort];
  const direction = reverse ? -1 : 1;
  return files
    .filter(filters[kind])
    .toSorted(
      (one, other) =>
        Number(isPlainFolder(other)) - Number(isPlainFolder(one)) ||
        direction * (compare(one, other) || compareNames(one.name, other.name)),
    );
}

function timeOf({ updatedAt }: FileEntry): number {
  return updatedAt?.getTime() ?? 0;
}

function sizeOf({ content }: FileEntry): number {
  return Number(content?.sizeBytes ?? 0n);
}

import { type FileEntry, isPlainFolder } from "~/pages/repositories/file-entry.ts";
import { entryDisplayName } from "~/pages/repositories/kinds/display-name.ts";
import { isUnder } from "~/pages/repositories/moved-paths.ts";
import type { FinderPlace } from "~/pages/repositories/places.ts";

/** What a place or a folder of the tree holds, as far as it is read. */
export interface TreeReading {
  /** The folder itself, once a place's is known. */
  readonly folder?: FileEntry | undefined;
  /** All that is listed so far. */
  readonly files?: readonly FileEntry[] | undefined;
  /** Why it couldn't be read; empty when all is well. */
  readonly failure: string;
  readonly isFetching: boolean;
  /** Reads the next part of a long listing; absent on the last. */
  readonly more?: (() => void) | undefined;
  readonly retry: () => void;
}

interface Placed {
  readonly key: string;
  readonly level: number;
  /** Its place among those beside it, from 1, and how many they are. */
  readonly at: number;
  readonly size: number;
}

export interface FolderNode extends Placed {
  readonly kind: "folder";
  readonly label: string;
  readonly place: FinderPlace;
  /** A place's is its root, unknown at first. */
  readonly folder: FileEntry | undefined;
  readonly isPlace: boolean;
  readonly isExpanded: boolean;
  readonly isBusy: boolean;
  /** Reads it again where that has failed. */
  readonly retry: (() => void) | undefined;
  /** All that stands beside it, as it is shown. */
  readonly siblings: readonly { readonly id: string }[];
}

export interface FileNode extends Placed {
  readonly kind: "file";
  readonly place: FinderPlace;
  readonly file: FileEntry;
  readonly siblings: readonly { readonly id: string }[];
}

export interface ActionNode extends Placed {
  readonly kind: "action";
  readonly label: "Try again" | "Load more";
  /** Why another try is needed. */
  readonly reason: string;
  readonly isBusy: boolean;
  readonly run: () => void;
}

export type TreeNode = FolderNode | FileNode | ActionNode;

interface TreeState {
  readonly places: readonly FinderPlace[];
  /** The folder on screen, to which the tree is open. */
  readonly repositoryId: string;
  readonly folder: string;
  /** What the person has opened or closed, by key. */
  readonly overrides: ReadonlyMap<string, boolean>;
  /** By key, for what is open. */
  readonly readings: ReadonlyMap<string, TreeReading>;
}

export function placeKey({ repositoryId }: FinderPlace): string {
  return `${repositoryId}:/`;
}

function entryKey({ repositoryId }: FinderPlace, { path }: FileEntry): string {
  return `${repositoryId}:${path}`;
}

/** Kits are shown as one thing, with what lies in them. */
function isFolderLike(entry: FileEntry): boolean {
  return isPlainFolder(entry) || entry.skill === true;
}

/** The place on screen is open until the person closes it. */
export function isPlaceOpen({ overrides, repositoryId }: TreeState, place: FinderPlace): boolean {
  return overrides.get(placeKey(place)) ?? place.repositoryId === repositoryId;
}

/** All rows of the tree, from the top to the bottom. */
export function treeNodes(state: TreeState): readonly TreeNode[] {
  const { places, readings } = state;
  return places.flatMap((place, index): readonly TreeNode[] => {
    const key = placeKey(place);
    const reading = readings.get(key);
    const isOpen = isPlaceOpen(state, place);
    const isRootFailed = isOpen && reading !== undefined && reading.failure !== "" && !reading.folder;
    const node: FolderNode = {
      kind: "folder",
      key,
      level: 1,
      at: index + 1,
      size: places.length,
      label: place.name,
      place,
      folder: reading?.folder,
      isPlace: true,
      isExpanded: isOpen && !isRootFailed,
      isBusy: isOpen && !isRootFailed && !isRead(reading),
      retry: isRootFailed ? reading.retry : undefined,
      siblings: places,
    };
    return node.isExpanded && reading ? [node, ...childrenOf(state, place, key, reading, 2)] : [node];
  });
}

function childrenOf(
  state: TreeState,
  place: FinderPlace,
  parentKey: string,
  { files = [], failure, isFetching, more, retry }: TreeReading,
  level: number,
): readonly TreeNode[] {
  const siblings = [...files.filter(isFolderLike), ...files.filter((file) => !isFolderLike(file))];
  const run = failure ? retry : more;
  const size = siblings.length + (run ? 1 : 0);
  const nodes = siblings.flatMap((file, index): readonly TreeNode[] => {
    const common = { key: entryKey(place, file), level, at: index + 1, size, place, siblings };
    if (!isFolderLike(file)) return [{ kind: "file", file, ...common }];
    const isOnWay = place.repositoryId === state.repositoryId && isUnder(state.folder, file.path);
    const isExpanded = state.overrides.get(common.key) ?? isOnWay;
    const reading = state.readings.get(common.key);
    const node: FolderNode = {
      kind: "folder",
      ...common,
      label: entryDisplayName(file),
      folder: file,
      isPlace: false,
      isExpanded,
      isBusy: isExpanded && !isRead(reading),
      retry: undefined,
    };
    return isExpanded && reading
      ? [node, ...childrenOf(state, place, common.key, reading, level + 1)]
      : [node];
  });
  if (!run) return nodes;
  const label = failure ? "Try again" : "Load more";
  const key = `${parentKey}:${label}`;
  return [
    ...nodes,
    { kind: "action", key, level, at: size, size, label, reason: failure, isBusy: isFetching, run },
  ];
}

function isRead(reading: TreeReading | undefined): boolean {
  return reading !== undefined && (reading.files !== undefined || reading.failure !== "");
}

import { entryAt, type FileEntry } from "./file-entry.ts";

export interface Move {
  readonly from: string;
  readonly to: string;
  /** The file itself, as the person chose it. Another one may have its place by now. */
  readonly nodeId?: string | undefined;
}

/** Where a path is after what it was, or lay in, has moved; nothing when that didn't concern it. */
export function rebasePath(path: string, from: string, to: string): string | undefined {
  return isUnder(path, from) ? to + path.slice(from.length) : undefined;
}

/** The same for several moves at once. */
export function movedPath(path: string, moves: readonly Move[]): string | undefined {
  return moves.map(({ from, to }) => rebasePath(path, from, to)).find((to) => to !== undefined);
}

/** The same file where it is after the moves. */
export function movedEntry(file: FileEntry, moves: readonly Move[]): FileEntry {
  const path = movedPath(file.path, moves);
  return path === undefined ? file : entryAt(file, path);
}

/** Whether a path is another one, or lies in it. */
export function isUnder(path: string, folder: string): boolean {
  return path === folder || path.startsWith(folder === "/" ? folder : `${folder}/`);
}

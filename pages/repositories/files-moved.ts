import type { Repository } from "./branches.ts";
import type { Move } from "./moved-paths.ts";

/** Where a file or folder has gone, with all that lies in it. */
export interface MovedFile {
  readonly nodeId: string;
  readonly from: string;
  /** Absent for what was deleted. */
  readonly to?: string | undefined;
}

/** What is still there, somewhere else. */
export function movesOf(moved: readonly MovedFile[]): readonly Move[] {
  return moved.flatMap(({ from, to }) => (to === undefined ? [] : [{ from, to }]));
}

/** `isFile` tells whether something is known to lie at a path. */
type Listener = (
  repository: Repository,
  moved: readonly MovedFile[],
  isFile: (path: string) => boolean,
) => void;

const listeners = new Set<Listener>();

/**
 * Hears of everything that is moved, renamed or deleted, whoever did it, in repositories whose files somebody follows.
 * When a file moves together with a folder around it, its own move comes first. Gives what ends the listening.
 */
export function onFilesMoved(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function tellFilesMoved(
  repository: Repository,
  moved: readonly MovedFile[],
  isFile: (path: string) => boolean,
): void {
  if (moved.length === 0) return;
  const deepestFirst = moved.toSorted((one, other) => other.from.length - one.from.length);
  for (const listener of listeners) listener(repository, deepestFirst, isFile);
}

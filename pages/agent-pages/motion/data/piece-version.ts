import { useSyncExternalStore } from "react";
import { motionPieceFolder } from "~/pages/base/piece-paths.ts";

/** The versions that somebody asked for by their numbers, until their pieces show them. */
const asked = new Map<string, number>();
const listeners = new Set<() => void>();

/** Asks for a version of a piece, which may not be open yet. */
export function setMotionPieceVersion(workspaceId: string, path: string, version: number): void {
  asked.set(keyOf(workspaceId, path), version);
  for (const listener of listeners) listener();
}

export function useMotionPieceVersion(
  workspaceId: string,
  path: string,
): readonly [version: number | undefined, clear: () => void] {
  const key = keyOf(workspaceId, path);
  const version = useSyncExternalStore(listen, () => asked.get(key));
  const clear = (): void => {
    if (!asked.delete(key)) return;
    for (const listener of listeners) listener();
  };
  return [version, clear];
}

function listen(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function keyOf(workspaceId: string, path: string): string {
  return `${workspaceId}:${motionPieceFolder(path)}`;
}

import { useSyncExternalStore } from "react";
import { createListeners } from "~/pages/base/listeners.ts";
import { motionPieceFolder } from "~/pages/base/piece-paths.ts";

/** The versions that somebody asked for by their numbers, until their pieces show them. */
const asked = new Map<string, number>();
const listeners = createListeners();

/** Asks for a version of a piece, which may not be open yet. */
export function setMotionPieceVersion(workspaceId: string, path: string, version: number): void {
  asked.set(keyOf(workspaceId, path), version);
  listeners.tell();
}

export function useMotionPieceVersion(
  workspaceId: string,
  path: string,
): readonly [version: number | undefined, clear: () => void] {
  const key = keyOf(workspaceId, path);
  const version = useSyncExternalStore(listeners.add, () => asked.get(key));
  const clear = (): void => {
    if (!asked.delete(key)) return;
    listeners.tell();
  };
  return [version, clear];
}

function keyOf(workspaceId: string, path: string): string {
  return `${workspaceId}:${motionPieceFolder(path)}`;
}

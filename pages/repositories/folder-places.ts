import { isNotFound } from "~/pages/api/errors.ts";
import type { RepositorySource } from "./branches.ts";
import { findNode } from "./nodes.ts";
import { baseName, joinPath, parentPath } from "./path-names.ts";
import { pathOfNode } from "./paths.ts";

interface Place {
  readonly nodeId: string;
  readonly path: string;
}

/** Runs a step in the folder that had a path when the work began, with the path that it has by now. */
type InFolder = <Answer>(folder: string, step: (path: string) => Promise<Answer>) => Promise<Answer>;

/**
 * For work that goes on in folders while others may move or rename them. Each is known by its id, from the start or as soon
 * as it was found.
 */
export function followFolders(
  source: RepositorySource,
  signal: AbortSignal,
  known: readonly Place[] = [],
): InFolder {
  const places = new Map<string, Place>(known.map((place) => [place.path, place]));
  const placeOf = async (folder: string): Promise<string> => {
    if (folder === "/") return folder;
    const place = places.get(folder);
    const path = place?.path ?? joinPath(await placeOf(parentPath(folder)), baseName(folder));
    const node = await findNode(source, path, signal);
    if (!place && node) places.set(folder, { nodeId: node.nodeId, path });
    if (!place || node?.nodeId === place.nodeId) return path;
    const moved = (await pathOfNode(source, place.nodeId, signal))?.replace(/\/$/, "");
    if (moved) places.set(folder, { ...place, path: moved });
    return moved ?? path;
  };
  return async (folder, step) => {
    for (let path = await placeOf(folder); ;) {
      try {
        return await step(path);
      } catch (error) {
        if (!isNotFound(error) && !(error instanceof Error && isNotFound(error.cause))) throw error;
        // It may have moved in the same moment.
        const next = await placeOf(folder);
        if (next === path) throw error;
        path = next;
      }
    }
  };
}

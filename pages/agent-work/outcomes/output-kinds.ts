import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { skillOfPath } from "~/pages/repositories/skill-paths.ts";
import { sequenceCutOf } from "~/pages/threads/work/sequence-cut.ts";

/** A file that a task says it made. */
export interface TaskOutput {
  readonly path: string;
  readonly title: string;
}

/** Opens what a task made as its result; the element is the one that was pressed. */
export type OpenResult = (taskId: string, path: string, element: HTMLElement, turnId?: string) => void;

/** The copy of a 3D model that only serves to look at it in a room. */
export function isRoomCopy(path: string, outputs: readonly TaskOutput[]): boolean {
  const model = path.toLowerCase().replace(/\.usdz$/, ".glb");
  return model !== path.toLowerCase() && outputs.some((other) => other.path.toLowerCase() === model);
}

/** The last joined cut among what a run made, and everything that belongs to it. */
export function finalSequenceOf(outputs: readonly TaskOutput[]) {
  const final = outputs.findLast(({ path }) => {
    const cut = sequenceCutOf(normalizeWorkspacePath(path));
    return cut?.role === "final" && cut.folder !== "/";
  });
  if (!final) return undefined;
  const { folder } = sequenceCutOf(normalizeWorkspacePath(final.path))!;
  const inside = ["sequence.json", "previz/", "final/"].map((name) => folder + name);
  return {
    final,
    isInside: ({ path }: Pick<TaskOutput, "path">): boolean =>
      inside.some((place) => normalizeWorkspacePath(path).startsWith(place)),
  };
}

/**
 * The files among a task's outputs that can be saved: no pages, skills or parts of a sequence, and no copies that
 * only serve to look at a model.
 */
export function publishedTaskFiles(
  outputs: readonly TaskOutput[],
  presented: readonly PresentedFile[],
  isPage: (path: string) => boolean,
): readonly PresentedFile[] {
  const published = new Map(
    presented.filter((file) => file.published).map((file) => [normalizeWorkspacePath(file.path), file]),
  );
  const sequence = finalSequenceOf(outputs);
  return outputs.flatMap((output) => {
    const path = normalizeWorkspacePath(output.path);
    const isLeftOut =
      isRoomCopy(output.path, outputs) || skillOfPath(path) || isPage(path) || sequence?.isInside(output);
    return isLeftOut ? [] : (published.get(path) ?? []);
  });
}

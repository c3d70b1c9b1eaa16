import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { skillOfPath } from "~/pages/files/client/skill-paths.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";

/** A file that a task says it made. */
export interface TaskOutput {
  readonly path: string;
  readonly title: string;
}

/** Opens what a task made as its result; the element is the one that was pressed. */
export type OpenResult = (taskId: string, path: string, element: HTMLElement, turnId?: string) => void;

export function isModelPath(path: string): boolean {
  return /\.glb$/i.test(path);
}

/** The copy of a 3D model that only serves to look at it in a room. */
export function isRoomCopy(path: string, outputs: readonly TaskOutput[]): boolean {
  const model = path.toLowerCase().replace(/\.usdz$/, ".glb");
  return model !== path.toLowerCase() && outputs.some((other) => other.path.toLowerCase() === model);
}

/** The files among a task's outputs that can be saved, without the copies that only serve to look at a model. */
export function publishedTaskFiles(
  outputs: readonly TaskOutput[],
  presented: readonly PresentedFile[],
): readonly PresentedFile[] {
  const published = new Map(
    presented.filter((file) => file.published).map((file) => [normalizeWorkspacePath(file.path), file]),
  );
  return outputs
    .filter(({ path }) => !isRoomCopy(path, outputs) && !skillOfPath(normalizeWorkspacePath(path)))
    .flatMap(({ path }) => published.get(normalizeWorkspacePath(path)) ?? []);
}

import type { DragEvent } from "react";
import { dragMarkers, filesDragType } from "~/pages/base/drag-types.ts";
import { dragImageFromPicture } from "~/pages/ui/drag-image.ts";
import { isSkillManifestPath } from "../skill-paths.ts";

/** Puts a repository's files into a drag. */
export function filesDragSetData(data: DataTransfer, repositoryId: string, paths: readonly string[]): void {
  data.setData(filesDragType(repositoryId), JSON.stringify(paths));
  if (paths.every(isSkillManifestPath)) data.setData(dragMarkers.staying, "");
}

interface FileDragOptions {
  /** The drag starts in a chat. */
  readonly thread?: boolean;
}

/** What makes an element a place to drag files from; nothing while their repository isn't known. */
export function fileDragSource(
  repositoryId: string,
  paths: readonly string[],
  { thread = true }: FileDragOptions = {},
) {
  if (!repositoryId) return {};
  return {
    draggable: true,
    onDragStart: ({ nativeEvent }: DragEvent): void => {
      const { dataTransfer } = nativeEvent;
      if (!dataTransfer) return;
      dataTransfer.effectAllowed = "copyMove";
      filesDragSetData(dataTransfer, repositoryId, paths);
      if (thread) dataTransfer.setData(dragMarkers.fromThread, "");
      dragImageFromPicture(nativeEvent);
    },
  };
}

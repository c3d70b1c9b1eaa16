import type { DragEvent } from "react";
import { dragMarkers, filesDragType } from "~/pages/base/drag-types.ts";
import { dragImageFromPicture, hideDragImage } from "~/pages/ui/drag-image.ts";
import { isSkillManifestPath } from "../skill-paths.ts";

/** Puts a repository's files into a drag. */
export function filesDragSetData(data: DataTransfer, repositoryId: string, paths: readonly string[]): void {
  data.setData(filesDragType(repositoryId), JSON.stringify(paths));
  if (paths.every(isSkillManifestPath)) data.setData(dragMarkers.staying, "");
}

/** Where the pointer is. */
export interface DragPoint {
  readonly x: number;
  readonly y: number;
}

interface FileDragOptions {
  /** The drag starts in a chat. */
  readonly thread?: boolean;
  /** Whether the file is no longer what the person sees of it. */
  readonly changed?: (() => boolean) | undefined;
  /** Draws what follows the pointer, in place of the platform. */
  readonly onStack?: ((at: DragPoint) => void) | undefined;
}

/** What makes an element a place to drag files from; nothing while their repository isn't known. */
export function fileDragSource(
  repositoryId: string,
  paths: readonly string[],
  { thread = true, changed, onStack }: FileDragOptions = {},
) {
  if (!repositoryId) return {};
  return {
    draggable: true,
    onDragStart: ({ nativeEvent }: DragEvent): void => {
      const { dataTransfer } = nativeEvent;
      if (!dataTransfer) return;
      dataTransfer.effectAllowed = "copyMove";
      filesDragSetData(dataTransfer, repositoryId, paths);
      if (changed?.()) dataTransfer.setData(dragMarkers.changed, "");
      if (thread) dataTransfer.setData(dragMarkers.fromThread, "");
      if (!onStack) {
        dragImageFromPicture(nativeEvent);
        return;
      }
      hideDragImage(dataTransfer);
      onStack({ x: nativeEvent.clientX, y: nativeEvent.clientY });
    },
  };
}

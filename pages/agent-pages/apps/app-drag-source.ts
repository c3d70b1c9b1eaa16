import type { DragEvent } from "react";
import type { App } from "~/packages/api/gen/zumo/app/v1/app_pb.ts";
import { appDragType, dragMarkers } from "~/pages/base/drag-types.ts";
import { dragImageFromPicture } from "~/pages/ui/drag-image.ts";

/** What makes an element a place to drag an app from, to name it in a message. */
export function appDragSource(repositoryId: string, { id, name }: Pick<App, "id" | "name">) {
  if (!repositoryId) return {};
  return {
    draggable: true,
    onDragStart: ({ nativeEvent }: DragEvent): void => {
      const { dataTransfer } = nativeEvent;
      if (!dataTransfer) return;
      dataTransfer.effectAllowed = "copy";
      dataTransfer.setData(appDragType(repositoryId), JSON.stringify({ id, name }));
      dataTransfer.setData(dragMarkers.fromThread, "");
      dragImageFromPicture(nativeEvent);
    },
  };
}

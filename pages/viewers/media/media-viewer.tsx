import type { ComponentProps, ReactNode } from "react";
import { useModelStage } from "../model3d/use-model-stage.tsx";
import { ViewerStage } from "../stage/viewer-stage.tsx";
import { usePictureStage } from "./use-picture-stage.tsx";
import { usePlayerStage } from "./use-player-stage.tsx";
import type { ViewerMedia } from "./viewer-media.ts";

interface MediaViewerProps extends Pick<
  ComponentProps<typeof ViewerStage>,
  "label" | "keys" | "onStep" | "onExpand" | "isExpanded" | "isPeek" | "isCovered" | "drag"
> {
  /** Absent while it isn't known where the medium lies. */
  readonly media: ViewerMedia | undefined;
  /** Shows until there is something of the medium to see. */
  readonly placeholder?: ReactNode;
}

/** Shows one picture, video, sound or 3D model as large as there is room. */
export function MediaViewer({ media, placeholder, drag, ...stage }: MediaViewerProps) {
  const isActive = stage.isCovered !== true;
  const picture = usePictureStage(media?.kind === "image" ? media : undefined);
  const player = usePlayerStage(
    media?.kind === "video" || media?.kind === "sound" ? media : undefined,
    isActive,
  );
  const model = useModelStage(media?.kind === "model" ? media.model : undefined, isActive);
  const content = { image: picture, video: player, sound: player, model }[media?.kind ?? "video"].content;
  // Where a drag pans a picture or turns a model, the file can't be dragged out of the viewer.
  const isDraggable =
    media?.kind === "video" || (media?.kind === "image" && !picture.isPannable) || media === undefined;
  return (
    <ViewerStage
      {...stage}
      content={content}
      isEmpty={!media}
      isLoading={picture.isLoading || model.isLoading}
      drag={isDraggable ? drag : undefined}
    >
      {picture.view}
      {player.view}
      {model.view}
      {(!media || (media.kind === "image" && !picture.hasPicture)) && placeholder}
    </ViewerStage>
  );
}

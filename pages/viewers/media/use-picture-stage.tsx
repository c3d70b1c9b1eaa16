import { useDebouncedValue } from "~/pages/ui/hooks.ts";
import type { StageContent, StagePress, ViewerCommand } from "../stage/stage-content.ts";
import { PictureToolbar } from "./picture-toolbar.tsx";
import { PictureView } from "./picture-view.tsx";
import { usePictureZoom, type ZoomAction } from "./use-picture-zoom.ts";
import type { ViewerImage } from "./viewer-media.ts";

const settledMs = 500;
const zoomActions: Readonly<Partial<Record<ViewerCommand, ZoomAction>>> = {
  "viewer.zoomIn": "in",
  "viewer.zoomOut": "out",
  "viewer.fit": "fit",
  "viewer.actual": "actual",
};
/** Towards which side a key leads; the view moves the other way. */
const arrows: Readonly<Partial<Record<ViewerCommand, readonly [x: number, y: number]>>> = {
  "viewer.left": [1, 0],
  "viewer.right": [-1, 0],
  "viewer.up": [0, 1],
  "viewer.down": [0, -1],
};

/** A picture on the stage. How the person wants to see pictures holds for the next one, too. */
export function usePictureStage(image: ViewerImage | undefined) {
  const pictureZoom = usePictureZoom(image);
  const { picture, look, zoom, view, pan, change, hint } = pictureZoom;
  const settledPercent = useDebouncedValue(view.percent, settledMs);
  const isWhole = picture !== undefined && picture.standIn === undefined;

  function keyOf({ command, isFar }: StagePress): (() => void) | undefined {
    const action = zoomActions[command];
    if (action) return () => change(action);
    const [x, y] = arrows[command] ?? [];
    if (x === undefined || y === undefined || !zoom?.view().pannable) return undefined;
    return () => zoom.nudge(x, y, isFar ? 0.5 : 0.1);
  }
  const content: StageContent = {
    role: "image viewer",
    help: "Plus and minus zoom, 1 fits, 0 shows 100%, arrow keys pan a zoomed image or go to the previous or next result.",
    keyOf,
    toolbar: <PictureToolbar {...pictureZoom} />,
    said: isWhole && `${settledPercent}%`,
  };
  return {
    content,
    isLoading: image !== undefined && picture?.src !== image.src,
    hasPicture: picture !== undefined,
    isPannable: view.pannable,
    view: image && <PictureView pan={pan} picture={picture} alt={image.alt} look={look} hint={hint} />,
  };
}

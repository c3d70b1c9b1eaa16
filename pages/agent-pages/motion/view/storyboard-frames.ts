import { drawFitted, type FrameSource } from "~/pages/viewers/players/hover-frames.ts";
import type { LoadedStoryboard } from "../data/storyboard-query.ts";
import { stillAt } from "../data/storyboard.ts";

/** Lets a player show the stills of a piece the way it shows the frames of a video. */
export function storyboardFrames(storyboard: LoadedStoryboard): FrameSource {
  const draw = (seconds: number, canvas: HTMLCanvasElement): void => {
    const { x, y } = stillAt(storyboard, seconds);
    const { w, h } = storyboard.cell;
    drawFitted(canvas, storyboard.image, w, h, x, y);
  };
  return { hover: draw, still: draw, release: () => {}, aspect: storyboard.cell.w / storyboard.cell.h };
}

import type { FrameSource } from "~/pages/viewers/players/hover-frames.ts";
import { stillAt } from "../data/storyboard.ts";
import type { LoadedStoryboard } from "../data/storyboard-query.ts";

/** Lets a player show the stills of a piece the way it shows the frames of a video. */
export function storyboardFrames(storyboard: LoadedStoryboard): FrameSource {
  const draw = (seconds: number, canvas: HTMLCanvasElement): void => {
    const { x, y } = stillAt(storyboard, seconds);
    const { w, h } = storyboard.cell;
    canvas.getContext("2d")?.drawImage(storyboard.image, x, y, w, h, 0, 0, canvas.width, canvas.height);
  };
  return { hover: draw, still: draw, release: () => {} };
}

/*
 * Fills the strip with as many canvases as its width needs and paints a still of the video on
 * each. The resize observer sets the count, and a new count runs the painting effect once the new
 * canvases are in the DOM.
 */
import { useEffect, useRef, useState } from "react";
import type { FrameSource } from "~/pages/viewers/players/hover-frames.ts";

interface VideoFilmstripProps {
  readonly frames: () => FrameSource | undefined;
  readonly duration: number;
  /** The width of a frame for a height of 1. */
  readonly ratio: number;
}

/** A row of frames, from the beginning of a video to its end. */
export function VideoFilmstrip({ frames, duration, ratio }: VideoFilmstripProps) {
  const strip = useRef<HTMLDivElement>(null);
  const [count, setCount] = useState(0);
  useEffect(() => {
    const element = strip.current!;
    // Rounds up, and the strip clips the rest: 900 by 48 pixels at 16:9 gives 900 / 85.3 = 10.5,
    // so 11 frames.
    const sizes = new ResizeObserver(() =>
      setCount(Math.max(1, Math.ceil(element.clientWidth / (element.clientHeight * ratio)))),
    );
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [ratio]);
  useEffect(() => {
    for (const [index, canvas] of strip.current!.querySelectorAll("canvas").entries()) {
      canvas.width = Math.round(canvas.clientWidth * devicePixelRatio);
      canvas.height = Math.round(canvas.clientHeight * devicePixelRatio);
      // Takes the middle of each share: 4 frames of 20 s show 2.5, 7.5, 12.5 and 17.5 s.
      frames()?.still(((index + 0.5) / count) * duration, canvas);
    }
  }, [frames, duration, count]);
  return (
    <div ref={strip} aria-hidden className="absolute inset-0 flex overflow-clip">
      {Array.from({ length: count }, (_, index) => (
        <canvas key={index} style={{ aspectRatio: ratio }} className="h-full shrink-0" />
      ))}
    </div>
  );
}

/*
 * Draws the peaks of a sound on a canvas and redraws as the playhead moves. The resize observer
 * sizes the canvas and makes the first drawing, and after that the playhead's ticks draw whenever
 * another bar is reached.
 */
import { useEffect, useRef } from "react";
import { useColorScheme } from "~/pages/base/theme.ts";
import { resolveCssColor } from "~/pages/ui/css-color.ts";
import { drawWaveform } from "./draw-waveform.ts";
import type { Playhead } from "./media-playhead.ts";
import type { SoundPeaks } from "./use-sound-peaks.ts";

const barWidth = 2;
const gapWidth = 2;

interface SoundWaveProps {
  readonly wave: SoundPeaks;
  readonly playhead: Playhead;
  readonly duration: number;
}

/** A sound as bars; what has been played is darker. */
export function SoundWave(props: SoundWaveProps) {
  // The colours are read once, so another scheme starts anew.
  return <WaveCanvas key={useColorScheme()} {...props} />;
}

function WaveCanvas({ wave, playhead, duration }: SoundWaveProps) {
  const ref = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    const canvas = ref.current!;
    const [color, played] = ["--ui-fill-strong", "--ui-inverse"].map((name) =>
      resolveCssColor(canvas.parentElement!, name),
    ) as [string, string];
    // The bar reached at the last drawing; -1 forces the next one.
    let drawnBar = -1;
    const draw = (seconds: number): void => {
      const density = window.devicePixelRatio || 1;
      // The canvas counts in device pixels. At 800 wide and density 2 a bar with its gap takes 8,
      // so 15 of 60 seconds is bar 25.
      const bar = Math.floor(((seconds / duration) * canvas.width) / ((barWidth + gapWidth) * density));
      if (bar === drawnBar || canvas.width === 0) return;
      drawnBar = bar;
      const style = { color, played, at: seconds, bar: barWidth * density, gap: gapWidth * density };
      drawWaveform(canvas, wave, 0, duration, style);
    };
    const resizes = new ResizeObserver(() => {
      const density = window.devicePixelRatio || 1;
      canvas.width = Math.round(canvas.clientWidth * density);
      canvas.height = Math.round(canvas.clientHeight * density);
      // Setting a canvas's size clears it, so even the same bar has to be drawn again.
      drawnBar = -1;
      draw(playhead.at());
    });
    // Observing reports the present size too, which brings the first drawing without a resize.
    resizes.observe(canvas);
    const stop = playhead.follow(draw);
    return () => {
      resizes.disconnect();
      stop();
    };
  }, [wave, playhead, duration]);
  return <canvas ref={ref} aria-hidden className="size-full" />;
}

import { useEffect, useRef } from "react";
import { useColorScheme } from "~/pages/base/theme.ts";
import { resolveCssColor } from "~/pages/ui/css-color.ts";
import { drawWaveform } from "~/pages/viewers/players/draw-waveform.ts";
import { peaksPerSecond } from "../../sound/waveform-peaks.ts";

interface LaneWaveProps {
  readonly peaks: Float32Array | undefined;
  /** The moment of the sound at the left edge of its block. */
  readonly from: number;
  /** Pixels a second. */
  readonly scale: number;
  /** How high the loudest moment is drawn, from 0 to 1. */
  readonly loudness?: number;
}

/** A sound in its lane. */
export function LaneWave(props: LaneWaveProps) {
  // The colour is read once, so another scheme starts anew.
  return <WaveCanvas key={useColorScheme()} {...props} />;
}

function WaveCanvas({ peaks, from, scale, loudness = 1 }: LaneWaveProps) {
  const ref = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    const canvas = ref.current!;
    const { clientWidth, clientHeight } = canvas;
    const density = window.devicePixelRatio || 1;
    // Clears it as well: the wave of another version says nothing about this one.
    canvas.width = Math.round(clientWidth * density);
    canvas.height = Math.round(clientHeight * density);
    if (!peaks || clientWidth === 0 || scale === 0) return;
    const color = resolveCssColor(canvas.parentElement!, "--ui-fg-tertiary");
    const style = { color, played: color, at: 0, bar: density, gap: density };
    // The name stands before the wave, which keeps in time all the same.
    const start = from + canvas.offsetLeft / scale;
    drawWaveform(canvas, { peaks, perSecond: peaksPerSecond }, start, start + clientWidth / scale, style);
  }, [peaks, from, scale]);
  return (
    <canvas ref={ref} aria-hidden className="h-full min-w-0 flex-1" style={{ scale: `1 ${loudness}` }} />
  );
}

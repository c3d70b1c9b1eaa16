import type { SoundPeaks } from "./use-sound-peaks.ts";

interface WaveformStyle {
  readonly color: string;
  /** The colour of what lies before `at`. */
  readonly played: string;
  readonly at: number;
  /** Widths in the canvas's own pixels. */
  readonly bar: number;
  readonly gap: number;
}

/** Draws a stretch of a sound, in seconds, as bars as high as it is loud. Silence is a row of dots. */
export function drawWaveform(
  canvas: HTMLCanvasElement,
  { peaks, perSecond }: SoundPeaks,
  from: number,
  to: number,
  { color, played, at, bar, gap }: WaveformStyle,
): void {
  const drawing = canvas.getContext("2d");
  if (!drawing) return;
  const { width, height } = canvas;
  drawing.clearRect(0, 0, width, height);
  const count = Math.max(1, Math.floor((width + gap) / (bar + gap)));
  const bars = Array.from({ length: count }, (_, index) => {
    const start = Math.floor((from + ((to - from) * index) / count) * perSecond);
    const end = Math.max(start + 1, Math.floor((from + ((to - from) * (index + 1)) / count) * perSecond));
    return peaks.subarray(start, end).reduce((most, peak) => Math.max(most, peak), 0);
  });
  // A quiet recording is as readable as a loud one.
  const loudest = Math.max(...bars) || 1;
  const playedBars = Math.round(((at - from) / (to - from)) * count);
  for (const [index, peak] of bars.entries()) {
    const length = Math.max(bar, (peak / loudest) * height);
    drawing.fillStyle = index < playedBars ? played : color;
    drawing.beginPath();
    drawing.roundRect(index * (bar + gap), (height - length) / 2, bar, length, bar / 2);
    drawing.fill();
  }
}

import { useEffect, useRef } from "react";
import { clamp } from "~/pages/base/clamp.ts";

const stepPx = 6;
const barPx = 3;
const sampleMs = 110;
const fftSize = 1024;
const restOpacity = 0.3;

/** How loud the microphone has been over the last moments. */
export function DictationWaveform({ stream }: { readonly stream: MediaStream }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => drawLevels(canvas.current!, stream), [stream]);
  return <canvas ref={canvas} aria-hidden className="block h-8 w-full text-fg-secondary" />;
}

function drawLevels(canvas: HTMLCanvasElement, stream: MediaStream): () => void {
  const audio = new AudioContext();
  const source = audio.createMediaStreamSource(stream);
  const analyser = audio.createAnalyser();
  analyser.fftSize = fftSize;
  source.connect(analyser);
  const bytes = new Uint8Array(fftSize);
  const brush = canvas.getContext("2d")!;
  const observer = new ResizeObserver(() => {
    canvas.width = Math.round(canvas.clientWidth * devicePixelRatio);
    canvas.height = Math.round(canvas.clientHeight * devicePixelRatio);
  });
  observer.observe(canvas);

  let levels: readonly number[] = [];
  let sampledAt = performance.now();
  let frame = requestAnimationFrame(draw);

  function draw(now: number): void {
    frame = requestAnimationFrame(draw);
    const { clientWidth: width, clientHeight: height } = canvas;
    const slots = Math.ceil(width / stepPx) + 1;
    if (now - sampledAt >= sampleMs) {
      analyser.getByteTimeDomainData(bytes);
      levels = [...levels, ((levels.at(-1) ?? 0) + 2 * loudnessOf(bytes)) / 3].slice(-slots);
      sampledAt = now;
    }
    const offset = clamp((now - sampledAt) / sampleMs, 0, 1) * stepPx;
    brush.setTransform(devicePixelRatio, 0, 0, devicePixelRatio, 0, 0);
    brush.clearRect(0, 0, width, height);
    brush.fillStyle = getComputedStyle(canvas).color;
    for (let slot = 0; slot < slots; slot++) {
      const level = levels[levels.length - slots + slot];
      const barHeight = clamp((level ?? 0) * height, barPx, height);
      brush.globalAlpha = level === undefined ? restOpacity : 1;
      brush.beginPath();
      brush.roundRect(
        slot * stepPx + stepPx / 2 - offset - barPx / 2,
        (height - barHeight) / 2,
        barPx,
        barHeight,
        barPx / 2,
      );
      brush.fill();
    }
  }

  return () => {
    cancelAnimationFrame(frame);
    observer.disconnect();
    source.disconnect();
    void audio.close();
  };
}

/** From 0 to 1; the root lifts quiet speech into sight. */
function loudnessOf(bytes: Uint8Array): number {
  const power = bytes.reduce((sum, byte) => sum + ((byte - 128) / 128) ** 2, 0) / bytes.length;
  return Math.min(1, 1.6 * Math.sqrt(Math.sqrt(power)));
}

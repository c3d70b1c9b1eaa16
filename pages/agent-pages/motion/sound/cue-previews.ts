import { useEffect, useMemo, useReducer } from "react";
import { cueSpan, type SoundCue } from "./cues.ts";
import { useSoundRenders } from "./render-scheduler.ts";
import type { SoundDesign } from "./sound-design.ts";
import { waveformPeaks } from "./waveform-peaks.ts";

interface CuePreviews {
  /** The peaks of each cue, by its id. */
  readonly cues: ReadonlyMap<string, Float32Array>;
  readonly bed?: Float32Array | undefined;
  /** How many there are by now. */
  readonly ready: number;
}

/** Peaks by what they are the peaks of, for every timeline of the page. */
const cuePreviewCache = new Map<string, Float32Array>();
const mostPreviews = 200;

/** What each sound of a design looks like on the timeline. They appear one after the other. */
export function useCuePreviews(design: SoundDesign | undefined): CuePreviews {
  const [, refresh] = useReducer((count: number) => count + 1, 0);
  const cues = useMemo(
    () => (design?.cues ?? []).map((cue) => ({ id: cue.id, ...previewOf(singleCueDesign(cue)) })),
    [design],
  );
  const bed = useMemo(() => (design?.bed ? previewOf({ ...design, cues: [] }) : undefined), [design]);
  const renders = useSoundRenders((key, sound) => {
    // What can't be rendered is drawn silent, and the next one has its turn.
    keepPreview(key, sound ? waveformPeaks(sound.channels, sound.sampleRate) : new Float32Array());
    refresh();
  }, 0);
  const next = [...cues, ...(bed ? [bed] : [])].find(({ key }) => !cuePreviewCache.has(key));
  useEffect(() => {
    if (next) renders.current?.want(next.key, next.design);
  }, [next, renders]);

  const known = cues.flatMap(({ id, key }) => {
    const peaks = cuePreviewCache.get(key);
    return peaks ? [[id, peaks] as const] : [];
  });
  const bedPeaks = bed && cuePreviewCache.get(bed.key);
  return { cues: new Map(known), bed: bedPeaks, ready: known.length + (bedPeaks ? 1 : 0) };
}

/** A cue by itself, from when it is first heard. */
function singleCueDesign(cue: SoundCue): SoundDesign {
  const [start, end] = cueSpan(cue);
  const from = Math.max(0, start);
  return { duration: Math.max(0.05, end - from), cues: [{ ...cue, at: cue.at - from }], missing: [] };
}

function previewOf(design: SoundDesign): { readonly key: string; readonly design: SoundDesign } {
  return { key: JSON.stringify(design), design };
}

function keepPreview(key: string, peaks: Float32Array): void {
  cuePreviewCache.set(key, peaks);
  for (const oldest of cuePreviewCache.keys()) {
    if (cuePreviewCache.size <= mostPreviews) return;
    cuePreviewCache.delete(oldest);
  }
}

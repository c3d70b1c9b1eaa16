export const cueKinds = ["hit", "whoosh", "riser", "tick", "type", "pop", "swell"] as const;
export type CueKind = (typeof cueKinds)[number];

/** A short synthesised sound of a piece. Times are in seconds from the start of the piece. */
export interface SoundCue {
  /** Unique in its design. Also decides the cue's noise. */
  readonly id: string;
  readonly kind: CueKind;
  /** The moment of the hit itself, or the peak of what swells up to it. */
  readonly at: number;
  readonly dur: number;
  readonly gain: number;
  /** In semitones. */
  readonly pitch: number;
  /** Keystrokes a second. */
  readonly rate?: number;
  readonly name: string;
  /** The element of the piece that it belongs to. */
  readonly el?: string;
  /** The chapter that it belongs to. */
  readonly seg?: string;
}

/** The longest a cue of a kind may last, in seconds. */
export const cueMaxDuration: Readonly<Record<CueKind, number>> = {
  hit: 2,
  whoosh: 4,
  riser: 8,
  tick: 1,
  type: 30,
  pop: 1,
  swell: 8,
};

/** From when to when a cue is heard. It may begin before the piece does. */
export function cueSpan({ kind, at, dur }: SoundCue): readonly [start: number, end: number] {
  switch (kind) {
    case "whoosh":
      return [at - 0.65 * dur, at + 0.35 * dur];
    case "swell":
      return [at - 0.7 * dur, at + 0.3 * dur];
    case "riser":
      return [at - dur, at + 0.1];
    case "hit":
      return [at, at + Math.max(0.2, dur)];
    case "tick":
      return [at, at + 0.04];
    case "pop":
      return [at, at + 0.13];
    case "type":
      return [at, at + dur];
    default:
      return kind satisfies never;
  }
}

interface CueCost {
  /** Sound sources that play for the cue. */
  readonly voices: number;
  /** How long they play, added up. */
  readonly seconds: number;
}

/** What it takes to render a cue of a sound that lasts `duration` seconds. */
export function cueCost(cue: SoundCue, duration: number): CueCost {
  const [voices, length] = voicesOf(cue);
  return { voices, seconds: voices * Math.min(length, Math.max(0.01, duration - cue.at)) };
}

function voicesOf({ kind, dur }: SoundCue): readonly [voices: number, length: number] {
  switch (kind) {
    case "hit":
      return [2, Math.max(0.2, dur) + 0.06];
    case "whoosh":
    case "type":
      return [1, dur];
    case "riser":
      return [2, dur];
    case "tick":
      return [1, 0.04];
    case "pop":
      return [1, 0.13];
    case "swell":
      return [3, dur];
    default:
      return kind satisfies never;
  }
}

import { clamp } from "~/pages/base/clamp.ts";
import { isRecord } from "~/pages/base/records.ts";
import { cueCost, cueKinds, cueMaxDuration, type SoundCue } from "./cues.ts";
import { checkTrackPath } from "./track-path.ts";

/** What a motion piece sounds like. Times are in seconds from its start. */
export interface SoundDesign {
  readonly duration: number;
  readonly cues: readonly SoundCue[];
  readonly bed?: SoundBed;
  readonly music?: MusicTrack;
  readonly voice?: SoundTrack;
  /** What the agent found to be missing, in its words. */
  readonly missing: readonly string[];
}

const bedStyles = ["pulse", "pad", "clock"] as const;
type BedStyle = (typeof bedStyles)[number];

/** Music that the app makes by itself. */
export interface SoundBed {
  readonly style: BedStyle;
  readonly bpm: number;
  /** A letter from A to G, perhaps "#" or "b", and "m" when minor. */
  readonly key: string;
  readonly gain: number;
  readonly from: number;
  readonly to: number;
}

/** A sound file of the piece. */
export interface SoundTrack {
  /** Below the piece's folder. */
  readonly src: string;
  readonly from: number;
  readonly to: number;
  /** Where in the file it begins. */
  readonly offset: number;
}

export interface MusicTrack extends SoundTrack {
  readonly gain: number;
  /** What the person changed, in dB. */
  readonly level: number;
}

const soundDesignLimits = {
  cues: 160,
  seconds: 120,
  /** How much longer than its picture a piece may sound. */
  tailSeconds: 2,
  text: 120,
  missing: 40,
  voices: 1200,
  voiceSeconds: 240,
} as const;

export const motionTrackLimits = { bytes: 41_943_040, seconds: 240 } as const;

export const musicLevelRange = { min: -12, max: 6 } as const;

/** Reads the sound that a piece announced for itself; nothing when there is none. */
export function normalizeSoundDesign(raw: unknown, pageDuration?: number): SoundDesign | undefined {
  if (!isRecord(raw)) return undefined;
  const { seconds, tailSeconds } = soundDesignLimits;
  const ceiling = Math.min(seconds, numberIn(pageDuration, 0, seconds, seconds) + tailSeconds);
  const duration = numberIn(raw["duration"], 0, ceiling, 0);
  if (duration === 0) return undefined;
  const bed = readBed(raw["bed"], duration);
  const music = readMusic(raw["music"], duration);
  const voice = readTrack(raw["voice"], duration);
  return {
    duration,
    cues: readCues(raw["cues"], duration),
    ...(bed && { bed }),
    ...(music && { music }),
    ...(voice && { voice }),
    missing: listOf(raw["missing"], soundDesignLimits.missing).filter(isName),
  };
}

/** Takes cue after cue while there is room for it. One that is too much makes way for cheaper ones after it. */
function readCues(raw: unknown, duration: number): readonly SoundCue[] {
  const cues = new Map<string, SoundCue>();
  let voicesLeft: number = soundDesignLimits.voices;
  let secondsLeft: number = soundDesignLimits.voiceSeconds;
  for (const entry of listOf(raw, soundDesignLimits.cues)) {
    const read = readCue(entry, duration);
    if (!read || cues.has(read.id)) continue;
    const cue = read.kind === "type" ? shortenTyping(read, duration, secondsLeft) : read;
    if (!cue) continue;
    const { voices, seconds } = cueCost(cue, duration);
    if (voices > voicesLeft || seconds > secondsLeft) continue;
    voicesLeft -= voices;
    secondsLeft -= seconds;
    cues.set(cue.id, cue);
  }
  return [...cues.values()];
}

function readCue(raw: unknown, duration: number): SoundCue | undefined {
  if (!isRecord(raw)) return undefined;
  const { id, kind, name, el, seg } = raw;
  if (!isName(id) || !isOneOf(cueKinds, kind)) return undefined;
  return {
    id,
    kind,
    at: numberIn(raw["at"], 0, duration, 0),
    dur: numberIn(raw["dur"], 0.01, cueMaxDuration[kind], 0.4),
    gain: numberIn(raw["gain"], 0, 1.5, 1),
    pitch: numberIn(raw["pitch"], -12, 12, 0),
    ...("rate" in raw && { rate: numberIn(raw["rate"], 2, 40, 18) }),
    name: isText(name) ? name : id,
    ...(isName(el) && { el }),
    ...(isName(seg) && { seg }),
  };
}

/** Typing can stop early, where other sounds would be cut. */
function shortenTyping(cue: SoundCue, duration: number, secondsLeft: number): SoundCue | undefined {
  const dur = cueCost(cue, duration).seconds > secondsLeft ? Math.max(0, secondsLeft) : cue.dur;
  return dur < 0.05 ? undefined : { ...cue, dur };
}

function readBed(raw: unknown, duration: number): SoundBed | undefined {
  if (!isRecord(raw) || !isOneOf(bedStyles, raw["style"])) return undefined;
  const { style, key } = raw;
  return {
    style,
    bpm: numberIn(raw["bpm"], 40, 200, 120),
    key: typeof key === "string" && /^[A-G][#b]?m?$/.test(key) ? key : "A",
    gain: numberIn(raw["gain"], 0, 1.5, 1),
    from: numberIn(raw["from"], 0, duration, 0),
    to: numberIn(raw["to"], 0, duration, duration),
  };
}

function readMusic(raw: unknown, duration: number): MusicTrack | undefined {
  const track = readTrack(raw, duration);
  if (!track || !isRecord(raw)) return undefined;
  const { min, max } = musicLevelRange;
  return {
    ...track,
    gain: numberIn(raw["gain"], 0, 2, 1),
    level: numberIn(raw["level"], min, max, 0),
  };
}

function readTrack(raw: unknown, duration: number): SoundTrack | undefined {
  if (!isRecord(raw)) return undefined;
  const src = checkTrackPath(raw["src"]);
  const from = numberIn(raw["from"], 0, duration, 0);
  const to = numberIn(raw["to"], 0, duration, duration);
  if (src === undefined || to <= from) return undefined;
  return { src, from, to, offset: numberIn(raw["offset"], 0, motionTrackLimits.seconds, 0) };
}

function numberIn(value: unknown, low: number, high: number, otherwise: number): number {
  return Number.isFinite(value) ? clamp(value as number, low, high) : otherwise;
}

function isText(value: unknown): value is string {
  return typeof value === "string" && value.length <= soundDesignLimits.text;
}

function isName(value: unknown): value is string {
  return isText(value) && value !== "";
}

function isOneOf<T>(values: readonly T[], value: unknown): value is T {
  return values.includes(value as T);
}

function listOf(value: unknown, most: number): readonly unknown[] {
  return Array.isArray(value) ? value.slice(0, most) : [];
}

import { useEffect, useRef } from "react";
import { wait } from "~/pages/api/wait.ts";
import {
  getAudioContext,
  holdAudio,
  storedSoundTheme,
  type SoundTheme,
  type SoundThemeId,
} from "~/pages/base/sound-setting.ts";
import type {
  GrainsEvent,
  NoiseEvent,
  SineEvent,
  SoundEvent,
  SoundMoment,
  SoundPreset,
} from "./sounds/events.ts";

/** A little ahead, so that the first event isn't already in the past. */
const leadSeconds = 0.005;
const silence = 0.0001;

/** Plays the sound of a moment now. Nothing is reported when the platform has no audio. */
export function playUiSound(moment: SoundMoment, theme: SoundTheme = storedSoundTheme()): void {
  if (theme === "off") return;
  const context = getAudioContext();
  if (!context) return;
  if (context.state === "suspended") context.resume().catch(() => {});
  const release = holdAudio();
  void playPreset(context, theme, moment).finally(release);
}

/** Settles once the sound and its echo are over, or couldn't be played. */
async function playPreset(context: AudioContext, theme: SoundThemeId, moment: SoundMoment): Promise<void> {
  // Many a chat stays silent: the recipes come with the first sound.
  const presets = await import("./sound-presets.ts").catch(() => undefined);
  if (!presets) return;
  const preset = presets.soundThemes[theme];
  const play = scheduleMoment(context, preset, moment, context.currentTime + leadSeconds);
  await wait((play.seconds + preset.room + 0.1) * 1000);
  play.disconnect();
}

/** Plays the moment whenever the cue changes to another defined value; the first cue is only remembered. */
export function usePlaySoundOnCue(moment: SoundMoment, cue: string | number | undefined, enabled: boolean) {
  const last = useRef<{ readonly cue: string | number | undefined }>(undefined);
  useEffect(() => {
    if (!enabled) return;
    if (last.current && cue !== undefined && cue !== last.current.cue) playUiSound(moment);
    last.current = { cue };
  }, [moment, cue, enabled]);
}

/** Schedules every event of a moment. Its caller disconnects it once the sound and its echo are over. */
export function scheduleMoment(
  context: BaseAudioContext,
  preset: SoundPreset,
  moment: SoundMoment,
  start: number,
): { readonly seconds: number; readonly disconnect: () => void } {
  const recipe = preset.moments[moment];
  const pitch = jitter(0.003);
  const level = jitter(0.05);
  const dry = context.createGain();
  const send = context.createGain();
  send.gain.value = recipe.send;
  // Mixed down to one channel: the echo of the room is the same for sounds from either side.
  send.channelCount = 1;
  send.channelCountMode = "explicit";
  dry.connect(context.destination);
  dry.connect(send).connect(roomOf(context, preset));
  const ends = recipe.events
    .flatMap(expandSoundGrains)
    .map((event) => scheduleSoundEvent(context, dry, event, start, pitch, level));
  return {
    seconds: Math.max(0, ...ends),
    disconnect() {
      dry.disconnect();
      send.disconnect();
    },
  };
}

/** The single sounds that an event stands for. */
export function expandSoundGrains(event: SoundEvent): readonly (SineEvent | NoiseEvent)[] {
  return event.type === "grains" ? Array.from({ length: event.count }, () => drawGrain(event)) : [event];
}

function drawGrain(event: GrainsEvent): SineEvent | NoiseEvent {
  const grain = {
    // By the square root, more grains begin late in the window than early.
    t: event.start + (event.end - event.start) * Math.sqrt(Math.random()),
    a: event.a,
    d: between(event.d),
    amp: between(event.amp),
    pan: between([-event.pan, event.pan]),
  };
  return event.source === "sine"
    ? { ...grain, type: "sine", f: event.notes[Math.floor(Math.random() * event.notes.length)] ?? 0 }
    : { ...grain, type: "noise", filter: event.filter, f: between(event.f), q: between(event.q) };
}

/** Builds the nodes of one sound. Answers how many seconds after `start` it ends. */
export function scheduleSoundEvent(
  context: BaseAudioContext,
  output: AudioNode,
  event: SineEvent | NoiseEvent,
  start: number,
  pitch: number,
  level: number,
): number {
  const peak = event.amp * level;
  if (peak <= 0) return 0;
  const onset = start + event.t;
  const end = onset + event.a + event.d * jitter(0.08);

  const envelope = context.createGain();
  envelope.gain.setValueAtTime(0, onset);
  envelope.gain.linearRampToValueAtTime(peak, onset + event.a);
  envelope.gain.exponentialRampToValueAtTime(silence, end);
  const panner = context.createStereoPanner();
  panner.pan.value = event.pan ?? 0;
  envelope.connect(panner).connect(output);

  const { source, frequency } =
    event.type === "sine" ? startTone(context, envelope, onset) : startNoise(context, envelope, event, onset);
  const capped = (hertz: number) => Math.min(hertz * pitch, context.sampleRate / 2);
  frequency.setValueAtTime(capped(event.f), onset);
  if (event.to !== undefined) {
    frequency.exponentialRampToValueAtTime(capped(event.to), onset + (event.glide ?? event.a + event.d));
  }
  source.stop(end);
  return end - start;
}

interface StartedSource {
  readonly source: AudioScheduledSourceNode;
  readonly frequency: AudioParam;
}

function startTone(context: BaseAudioContext, envelope: AudioNode, onset: number): StartedSource {
  const source = context.createOscillator();
  source.connect(envelope);
  source.start(onset);
  return { source, frequency: source.frequency };
}

function startNoise(
  context: BaseAudioContext,
  envelope: AudioNode,
  event: NoiseEvent,
  onset: number,
): StartedSource {
  const buffer = noiseOf(context);
  const source = context.createBufferSource();
  source.buffer = buffer;
  source.loop = true;
  const filter = context.createBiquadFilter();
  const q = event.q ?? Math.SQRT1_2;
  filter.type = event.filter === "lp" ? "lowpass" : event.filter === "hp" ? "highpass" : "bandpass";
  // Low and high passes take their quality in decibels.
  filter.Q.value = filter.type === "bandpass" ? q : 20 * Math.log10(q);
  source.connect(filter).connect(envelope);
  source.start(onset, between([0, buffer.duration - 0.1]));
  return { source, frequency: filter.frequency };
}

/** Made once for a context and kept with it. */
const noises = new WeakMap<BaseAudioContext, AudioBuffer>();
const rooms = new WeakMap<BaseAudioContext, Map<SoundPreset, ConvolverNode>>();

function noiseOf(context: BaseAudioContext): AudioBuffer {
  const known = noises.get(context);
  if (known) return known;
  const buffer = context.createBuffer(1, 2 * context.sampleRate, context.sampleRate);
  buffer.copyToChannel(Float32Array.from({ length: buffer.length }, whiteNoise), 0);
  noises.set(context, buffer);
  return buffer;
}

function roomOf(context: BaseAudioContext, preset: SoundPreset): ConvolverNode {
  const known = rooms.get(context) ?? new Map<SoundPreset, ConvolverNode>();
  rooms.set(context, known);
  let room = known.get(preset);
  if (!room) {
    room = context.createConvolver();
    // Before the buffer, as the level is worked out at the moment that the buffer is set.
    room.normalize = false;
    room.buffer = makeRoomImpulse(context, preset.room);
    room.connect(context.destination);
    known.set(preset, room);
  }
  return room;
}

/** The echo of a small room: noise that darkens as it dies away, a thousandth of itself at the end. */
export function makeRoomImpulse(context: BaseAudioContext, seconds: number): AudioBuffer {
  const { sampleRate } = context;
  const length = Math.max(1, Math.floor(sampleRate * seconds));
  const buffer = context.createBuffer(2, length, sampleRate);
  for (const channel of [0, 1]) {
    const samples = new Float32Array(length);
    let value = 0;
    let energy = 0;
    for (let frame = 0; frame < length; frame += 1) {
      const time = frame / sampleRate;
      value += (whiteNoise() - value) * Math.max(0.08, 0.6 - time / seconds);
      // The sound itself comes first: the room answers after a short gap.
      const sample = time < 0.012 ? 0 : value * Math.exp((time * Math.log(0.001)) / seconds);
      samples[frame] = sample;
      energy += sample * sample;
    }
    const scale = energy > 0 ? 1 / Math.sqrt(energy) : 0;
    buffer.copyToChannel(
      samples.map((sample) => sample * scale),
      channel,
    );
  }
  return buffer;
}

function whiteNoise(): number {
  return between([-1, 1]);
}

function between([low, high]: readonly [number, number]): number {
  return low + Math.random() * (high - low);
}

/** A factor around 1, so that a repeated sound differs slightly. */
function jitter(amount: number): number {
  return between([1 - amount, 1 + amount]);
}

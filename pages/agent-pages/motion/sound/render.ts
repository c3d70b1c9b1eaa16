/*
 * Builds the sound of a piece as a graph in an offline audio context, renders it and hands the
 * samples to mastering. Cues come first, then the voice, whose speaking points together with the
 * cues give the curve that bed and music are lowered by; the voice must therefore be prepared
 * before those two. Everything meets in one master node. Long work shares one step function that
 * lets other tasks have a turn, and cancelling is checked after the slow awaits.
 */
import { type Step, yieldEvery } from "~/pages/base/yield-every.ts";
import { scheduleBed } from "./bed.ts";
import { cueRecipes } from "./cue-recipes.ts";
import type { CueKind } from "./cues.ts";
import { measureLoudness, silenceLoudness } from "./loudness.ts";
import { masterSound } from "./mastering.ts";
import { curveGain, curveLength, roomForMusic } from "./music-ducking.ts";
import {
  type DecodedTrack,
  decibels,
  motionSampleRate,
  type RenderedSound,
  type Stereo,
  type TrackSlice,
} from "./samples.ts";
import type { MusicTrack, SoundDesign, SoundTrack } from "./sound-design.ts";
import { mix } from "./sources.ts";
import { prepareVoice, speakingPoints } from "./voice.ts";

export interface MotionTracks<Track = DecodedTrack | undefined> {
  readonly music?: Track;
  readonly voice?: Track;
}

/**
 * Base level of each kind, multiplied by the cue's own gain: a tick with gain 0.5 plays at 0.35.
 */
const cueLevels: Readonly<Record<CueKind, number>> = {
  hit: 0.8,
  whoosh: 0.8,
  riser: 0.8,
  tick: 0.7,
  type: 0.6,
  pop: 0.7,
  swell: 0.7,
};

const bedLevel = 0.55;
const musicLoudnessTarget = -22;
/**
 * A factor, about 18 dB. Music measured below roughly -40 therefore stays under the target, which
 * keeps near-silent files from being blown up.
 */
const mostMusicGain = 8;
const masterTarget = -16;
const masterTargetWithVoice = -14;
/** A mix of cues alone is never raised. */
const mostMasterGain = { cues: 1, music: 1.6 } as const;
/** Slices of a file that are no longer than this are left out. */
const shortestSlice = 0.05 * motionSampleRate;

/** Plays what a design describes into finished samples; nothing once `cancelled` tells that nobody wants them. */
export async function renderMotionSound(
  design: SoundDesign,
  cancelled: () => boolean = () => false,
  tracks: MotionTracks = {},
  /** Also gives the music alone. */
  apart = false,
): Promise<RenderedSound | undefined> {
  // Slices are cut and buffers made on the assumption of this rate; at another one a file would
  // play at the wrong speed and from the wrong place.
  requireSampleRate(tracks.music);
  requireSampleRate(tracks.voice);
  const step = yieldEvery();
  const { duration, cues, bed } = design;
  const context = new OfflineAudioContext({
    numberOfChannels: apart ? 4 : 2,
    length: Math.max(1, Math.ceil(duration * motionSampleRate)),
    sampleRate: motionSampleRate,
  });
  const sounds: AudioNode[] = [];

  for (const cue of cues) {
    await step();
    const bus = new GainNode(context, { gain: cueLevels[cue.kind] * cue.gain });
    cueRecipes[cue.kind](cue, bus);
    sounds.push(bus);
  }

  const speech = sliceOf(design.voice, tracks.voice);
  const voice = speech && (await prepareVoice(speech, cancelled, step));
  // Preparation may give nothing for a voice that was cancelled, and also without cancelling. Only
  // the first ends the render; otherwise it goes on without a voice.
  if (speech && cancelled()) return undefined;
  if (voice) sounds.push(playSlice(voice, new GainNode(context, { gain: voice.makeup })));

  // Without a voice no point is marked, and the curve holds just the dips of the cues.
  const speaking = voice ? speakingPoints(voice, duration) : new Uint8Array(curveLength(duration));
  const room = roomForMusic(cues, speaking);

  if (bed) {
    const { from, to } = bed;
    const curve = room.map((level) => level * bed.gain * bedLevel);
    const gain = curveGain(context, duration, curve, { from, to, rise: 0.4, fall: 0.6 });
    scheduleBed(bed, gain);
    sounds.push(gain);
  }

  const music = sliceOf(design.music, tracks.music);
  if (design.music && music) {
    const factor = await musicFactor(design.music, music.samples, step);
    if (cancelled()) return undefined;
    const { from, samples } = music;
    // The end comes from the samples that exist and not from the design: a file of 10 s in a slot
    // of 60 s fades out from 9 to 10 s.
    const to = from + samples[0].length / motionSampleRate;
    const curve = room.map((level) => level * factor);
    const gain = playSlice(music, curveGain(context, duration, curve, { from, to, rise: 0.4, fall: 1 }));
    // Tapped behind the gain, so the separate music already has its ducking and fades.
    if (apart) connectApart(gain);
    sounds.push(gain);
  }

  // One node of two channels, so that the third and fourth hold nothing but the music.
  const master = new GainNode(context);
  master.connect(context.destination);
  mix(sounds, master);
  const rendered = await context.startRendering();
  if (cancelled()) return undefined;
  const sound = {
    channels: [rendered.getChannelData(0), rendered.getChannelData(1)],
    sampleRate: motionSampleRate,
    ...(apart && music && { music: [rendered.getChannelData(2), rendered.getChannelData(3)] }),
  } satisfies RenderedSound;
  const goal = {
    loudness: voice ? masterTargetWithVoice : masterTarget,
    mostGain: bed || music || voice ? mostMasterGain.music : mostMasterGain.cues,
  };
  return masterSound(sound, goal, cancelled, step);
}

function requireSampleRate(track: DecodedTrack | undefined): void {
  if (track && track.sampleRate !== motionSampleRate)
    throw new Error(`a track is decoded at ${motionSampleRate} Hz, not ${track.sampleRate}`);
}

/** The part of a file that plays, unless there is none worth playing. */
function sliceOf(track: SoundTrack | undefined, file: DecodedTrack | undefined): TrackSlice | undefined {
  if (!track || !file) return undefined;
  const { from, to, offset } = track;
  const [left, right] = file.channels;
  // With an offset of 0.5 s and a slot from 1 to 3 s this takes samples 24,000 to 120,000. A slot
  // that outlasts the file is clipped by subarray, which shares the file's memory, so nobody may
  // write to a slice.
  const start = Math.round(offset * motionSampleRate);
  const end = start + Math.round((to - from) * motionSampleRate);
  const samples = [left.subarray(start, end), right.subarray(start, end)] as const;
  return samples[0].length > shortestSlice ? { samples, from } : undefined;
}

/** Plays a slice through the gain, which it returns. */
function playSlice({ samples, from }: TrackSlice, gain: GainNode): GainNode {
  const [{ length }] = samples;
  const buffer = new AudioBuffer({ numberOfChannels: 2, length, sampleRate: motionSampleRate });
  for (const [channel, data] of samples.entries()) buffer.copyToChannel(data, channel);
  const source = new AudioBufferSourceNode(gain.context, { buffer });
  source.connect(gain);
  source.start(from);
  return gain;
}

/** Brings music to one loudness, whatever its file, before the agent's and the person's wishes. */
async function musicFactor({ gain, level }: MusicTrack, samples: Stereo, step: Step): Promise<number> {
  const loudness = await measureLoudness(samples, step);
  // Music at -30 gets 8 dB, a factor of 2.51; at -50 it would need 25.1 and gets 8. For silence
  // there is no meaningful distance to the target, so the factor is 1.
  const even =
    loudness > silenceLoudness ? Math.min(mostMusicGain, decibels(musicLoudnessTarget - loudness)) : 1;
  return even * gain * decibels(level);
}

/** Sends the music to the third and fourth channel as well, which the mix leaves silent. */
function connectApart(music: GainNode): void {
  const { context } = music;
  const split = new ChannelSplitterNode(context, { numberOfOutputs: 2 });
  const merge = new ChannelMergerNode(context, { numberOfInputs: 4 });
  music.connect(split);
  // Inputs 0 and 1 of the merger stay unconnected, so this route adds silence to the mix and the
  // music isn't heard twice there.
  split.connect(merge, 0, 2);
  split.connect(merge, 1, 3);
  merge.connect(context.destination);
}

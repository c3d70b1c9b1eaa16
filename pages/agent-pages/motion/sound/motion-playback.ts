import { getAudioContext, holdAudio } from "~/pages/base/sound-setting.ts";
import { decibels } from "./samples.ts";
import { softClipCurve } from "./soft-clip.ts";

/** A change of level takes about this long, so that it makes no click. */
const levelSeconds = 0.02;
/** A sound this close to its picture is left alone. */
const mostDriftSeconds = 0.12;

interface PlayedSound {
  /** The mix in two channels, and perhaps the music alone in two more. */
  readonly buffer: AudioBuffer;
  /** Where the picture is, in seconds. */
  readonly at: number;
  /** How many times as fast as written. */
  readonly rate: number;
}

export interface MotionPlayback {
  /** Brings the sound to where the picture is, or ends it. */
  readonly sync: (sound: PlayedSound | undefined) => void;
  /** From 0 to 1. */
  readonly setVolume: (volume: number) => void;
  /** Tries the music louder or quieter than it was rendered, in dB. */
  readonly setMusicChange: (change: number) => void;
  readonly close: () => void;
}

interface PlayingSource {
  readonly node: AudioBufferSourceNode;
  readonly buffer: AudioBuffer;
  readonly rate: number;
  /** The output's time at which the sound would have begun. */
  readonly startMark: number;
}

type Output = AudioContext | OfflineAudioContext;

/** Plays the sound of a piece on the page's audio output, which it holds until it is closed. */
export function openMotionPlayback(getOutput: () => Output | undefined = getAudioContext): MotionPlayback {
  const release = holdAudio();
  let volume = 1;
  let musicChange = 0;
  let volumeGain: GainNode | undefined;
  let music: MusicPreview | undefined;
  let playing: PlayingSource | undefined;

  const stop = (): void => {
    playing?.node.stop();
    playing?.node.disconnect();
    playing = undefined;
  };
  /** Where a buffer of so many channels goes. */
  const inputFor = (output: Output, channels: number): AudioNode => {
    if (!volumeGain) {
      volumeGain = new GainNode(output, { gain: volume });
      volumeGain.connect(output.destination);
    }
    if (channels < 4) return volumeGain;
    music ??= previewMusic(volumeGain, musicChange);
    return music.input;
  };

  const start = (output: Output, { buffer, at, rate }: PlayedSound): void => {
    stop();
    const node = new AudioBufferSourceNode(output, { buffer, playbackRate: rate });
    node.connect(inputFor(output, buffer.numberOfChannels));
    node.start(0, at);
    playing = { node, buffer, rate, startMark: output.currentTime - at / rate };
  };

  return {
    sync(sound) {
      const output = sound && sound.at < sound.buffer.duration ? getOutput() : undefined;
      if (!sound || !output) {
        stop();
        return;
      }
      if (!playing || !isInStep(playing, sound, output.currentTime)) start(output, sound);
      if (output.state === "suspended") output.resume().catch(() => {});
    },
    setVolume(next) {
      volume = next;
      if (volumeGain) approach(volumeGain, volume);
    },
    setMusicChange(next) {
      musicChange = next;
      if (music) approach(music.extra, extraGain(musicChange));
    },
    close() {
      stop();
      volumeGain?.disconnect();
      release();
    },
  };
}

function isInStep({ buffer, rate, startMark }: PlayingSource, wanted: PlayedSound, now: number): boolean {
  const isSame = buffer === wanted.buffer && rate === wanted.rate;
  return isSame && Math.abs((now - startMark) * rate - wanted.at) < mostDriftSeconds;
}

interface MusicPreview {
  readonly input: AudioNode;
  /** Adds the music once more, or takes some of it away. */
  readonly extra: GainNode;
}

/** Mixes the music alone into the finished mix, and softens what gets too loud by it. */
function previewMusic(into: GainNode, change: number): MusicPreview {
  const { context } = into;
  const input = new ChannelSplitterNode(context, { numberOfOutputs: 4 });
  const mix = new ChannelMergerNode(context, { numberOfInputs: 2 });
  const music = new ChannelMergerNode(context, { numberOfInputs: 2 });
  const extra = new GainNode(context, { gain: extraGain(change) });
  const half = new GainNode(context, { gain: 0.5 });
  for (const side of [0, 1]) {
    input.connect(mix, side, side);
    input.connect(music, side + 2, side);
  }
  mix.connect(half);
  music.connect(extra).connect(half);
  half
    .connect(new WaveShaperNode(context, { curve: softClipCurve }))
    .connect(new GainNode(context, { gain: 2 }))
    .connect(into);
  return { input, extra };
}

function extraGain(change: number): number {
  return decibels(change) - 1;
}

function approach({ gain, context }: GainNode, value: number): void {
  gain.setTargetAtTime(value, context.currentTime, levelSeconds);
}

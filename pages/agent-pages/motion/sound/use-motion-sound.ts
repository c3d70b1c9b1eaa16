import { useEffect, useEffectEvent, useMemo, useRef, useState, useSyncExternalStore } from "react";
import { getAudioContext } from "~/pages/base/sound-setting.ts";
import { sharedVolume } from "~/pages/ui/media/playback.ts";
import { type MotionPlayback, openMotionPlayback } from "./motion-playback.ts";
import { useSoundRenders } from "./render-scheduler.ts";
import type { MotionTracks } from "./render.ts";
import type { DecodedTrack, RenderedSound } from "./samples.ts";
import type { SoundDesign } from "./sound-design.ts";

interface MotionSoundOptions {
  readonly design: SoundDesign | undefined;
  /** Where the picture is, in seconds. */
  readonly playheadAt: () => number;
  /** The piece plays, and is to be heard. */
  readonly playing: boolean;
  /** Tells of every move of the playhead, until the returned function is called. */
  readonly follow: (listener: () => void) => () => void;
  readonly rate?: number;
  /** What `useMotionTracks` gives for each. */
  readonly tracks: MotionTracks<DecodedTrack | null | undefined>;
  /** How much louder to try the music, in dB. */
  readonly musicLevelChange?: number;
}

interface MotionSound {
  /** There is something to hear. */
  readonly has: boolean;
  readonly volume: number;
  readonly muted: boolean;
  readonly mute: (muted?: boolean) => void;
  readonly setVolume: (volume: number) => void;
}

/** Plays a piece's sound along with its picture. It is first rendered when the piece is first played. */
export function useMotionSound({
  design,
  playheadAt,
  playing,
  follow,
  rate = 1,
  tracks: { music, voice },
  musicLevelChange = 0,
}: MotionSoundOptions): MotionSound {
  const plan = useMemo(() => planRender(design, music, voice), [design, music, voice]);
  const key = plan?.key;
  const [isArmed, setArmed] = useState(false);
  if (playing && plan && !isArmed) setArmed(true);

  const [rendered, setRendered] = useState<{ readonly key: string; readonly buffer: AudioBuffer }>();
  const isRendered = rendered !== undefined && rendered.key === key;
  const renders = useSoundRenders((done, sound) => {
    if (sound && getAudioContext()) setRendered({ key: done, buffer: bufferOf(sound) });
  });
  const want = useEffectEvent(() => {
    if (plan) renders.current?.want(plan.key, plan.design, plan.tracks, plan.tracks.music !== undefined);
  });
  // By its key alone: a render that failed isn't tried again for a design that says the same.
  useEffect(() => {
    if (isArmed && key !== undefined && !isRendered) want();
  }, [isArmed, key, isRendered]);

  const playback = useRef<MotionPlayback>(undefined);
  useEffect(() => {
    const own = openMotionPlayback();
    playback.current = own;
    return own.close;
  }, []);
  const { volume, muted } = useSyncExternalStore(sharedVolume.watch, sharedVolume.read);
  useEffect(() => playback.current?.setVolume(muted ? 0 : volume), [muted, volume]);
  useEffect(() => playback.current?.setMusicChange(musicLevelChange), [musicLevelChange]);

  const buffer = playing && isRendered ? rendered.buffer : undefined;
  useEffect(() => {
    const sync = (): void => playback.current?.sync(buffer && { buffer, at: playheadAt(), rate });
    sync();
    return follow(sync);
  });

  return {
    has: plan !== undefined,
    volume,
    muted,
    mute(next = !muted) {
      getAudioContext()
        ?.resume()
        .catch(() => {});
      sharedVolume.set({ muted: next });
    },
    setVolume: (next) => sharedVolume.set({ volume: next, muted: next === 0 }),
  };
}

interface RenderPlan {
  /** Tells this sound from every other. */
  readonly key: string;
  readonly design: SoundDesign;
  readonly tracks: MotionTracks;
}

/** What to render; nothing when there is no sound, or while a file is still loading. A file that failed is left out. */
function planRender(
  design: SoundDesign | undefined,
  music: DecodedTrack | null | undefined,
  voice: DecodedTrack | null | undefined,
): RenderPlan | undefined {
  if (!design || (design.music && music === undefined) || (design.voice && voice === undefined))
    return undefined;
  const { music: musicTrack, voice: voiceTrack, ...rest } = design;
  const heard: SoundDesign = {
    ...rest,
    ...(musicTrack && music && { music: musicTrack }),
    ...(voiceTrack && voice && { voice: voiceTrack }),
  };
  if (heard.cues.length === 0 && !heard.bed && !heard.music && !heard.voice) return undefined;
  const tracks = { ...(heard.music && music && { music }), ...(heard.voice && voice && { voice }) };
  return {
    key: [JSON.stringify(heard), objectSerial(tracks.music), objectSerial(tracks.voice)].join(":"),
    design: heard,
    tracks,
  };
}

const serials = new WeakMap<object, number>();
let lastSerial = 0;

/** A number for each object: a file that was decoded again is another, whatever it holds. */
function objectSerial(value: object | undefined): string {
  if (!value) return "";
  const serial = serials.get(value) ?? ++lastSerial;
  serials.set(value, serial);
  return `${serial}`;
}

function bufferOf({ channels, music, sampleRate }: RenderedSound): AudioBuffer {
  const all = [...channels, ...(music ?? [])];
  const buffer = new AudioBuffer({ numberOfChannels: all.length, length: channels[0].length, sampleRate });
  for (const [channel, samples] of all.entries()) buffer.copyToChannel(samples, channel);
  return buffer;
}

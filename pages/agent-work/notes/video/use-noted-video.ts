/*
 * Drives one video element for noting: it loads the source, mirrors the element's events into
 * state, and offers seeking, stepping and toggling. The element arrives through `setVideo`, after
 * which the listeners attach. Frame callbacks keep the media time of the last shown frame in a
 * ref, and the paused time is taken from it. A second ref holds a seek that was asked for while
 * another was still running.
 */
import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { useSteadyAddress } from "~/pages/repositories/use-steady-address.ts";
import { claimPlayback, sharedVolume } from "~/pages/ui/media/playback.ts";
import { mediaPlayhead } from "~/pages/viewers/players/media-playhead.ts";
import { frameStep } from "~/pages/viewers/players/playback-speed.ts";
import { useMediaSource } from "~/pages/viewers/players/use-media-source.ts";
import type { NotesDialogInputs } from "../notes-dialog.tsx";
import { floorToMillisecond } from "./video-times.ts";

/** Older browsers don't tell which frame they show. */
export const canNoteFrames = "requestVideoFrameCallback" in HTMLVideoElement.prototype;

export type NotedVideo = ReturnType<typeof useNotedVideo>;

/** A video that is stopped on its frames, one by one. */
export function useNotedVideo({ src: url, renew }: Pick<NotesDialogInputs, "src" | "renew">) {
  const address = useSteadyAddress({ item: url ?? "", url, renew });
  const { src, isLost, isBroken } = address;
  // Reads the latest handler without being a dependency, so a new `onError` doesn't tear down the
  // listeners and the frame loop.
  const fail = useEffectEvent(address.onError);
  const [video, setVideo] = useState<HTMLVideoElement | null>(null);
  const [ratio, setRatio] = useState<number>();
  const [length, setLength] = useState(0);
  const [isPlaying, setPlaying] = useState(false);
  /** The time of the frame that stands still; nothing while the video plays. */
  const [pausedAt, setPausedAt] = useState<number>();
  const lastFrame = useRef<number>(undefined);
  // The target asked for during a running seek. A newer one overwrites it, so intermediate targets
  // are skipped.
  const heldSeek = useRef<number>(undefined);
  // A length of 0 stands for unknown or endless, and neither can be sought in.
  const isReady = video !== null && length > 0;

  useEffect(() => {
    if (!video) return undefined;
    const end = new AbortController();
    const { signal } = end;
    const { volume, muted } = sharedVolume.read();
    Object.assign(video, { volume, muted });
    const frameTime = () => floorToMillisecond(lastFrame.current ?? video.currentTime);
    const on = (type: string, listener: () => void) => video.addEventListener(type, listener, { signal });
    // Without a picture this is 0 / 0, and `||` turns the NaN into undefined.
    on("loadedmetadata", () => setRatio(video.videoWidth / video.videoHeight || undefined));
    on("durationchange", () => setLength(Number.isFinite(video.duration) ? video.duration : 0));
    on("error", () => fail());
    on("play", () => {
      setPlaying(true);
      setPausedAt(undefined);
    });
    on("pause", () => {
      setPlaying(false);
      // `seek` pauses and then moves on, so this event finds the video seeking. The last frame is
      // still the old one then; the frame callback sets the time once the new one shows.
      if (!video.seeking) setPausedAt(frameTime());
    });
    on("seeked", () => {
      const held = heldSeek.current;
      // Emptied before sending, or the next `seeked` would send the video there again.
      heldSeek.current = undefined;
      if (held !== undefined) sendTo(video, held);
    });
    let frame = 0;
    const follow = () => {
      // Each request answers for one frame only, hence the renewal in the callback. `frame` keeps
      // the newest handle for the cleanup.
      frame = video.requestVideoFrameCallback((_now, { mediaTime }) => {
        lastFrame.current = mediaTime;
        if (video.paused) setPausedAt(frameTime());
        follow();
      });
    };
    if (canNoteFrames) follow();
    return () => {
      end.abort();
      if (canNoteFrames) video.cancelVideoFrameCallback(frame);
    };
  }, [video]);
  useMediaSource(video, src);
  useEffect(() => (video && isPlaying ? claimPlayback(() => video.pause()) : undefined), [video, isPlaying]);

  /** Stops at a time. While the video is still on its way elsewhere, the latest wish waits. */
  const seek = (seconds: number): void => {
    if (!video) return;
    video.pause();
    const target = clamp(seconds, 0, length);
    if (video.seeking) heldSeek.current = target;
    else sendTo(video, target);
  };
  return {
    src,
    video,
    setVideo,
    playhead: useMemo(() => video && mediaPlayhead(video), [video]),
    ratio,
    length,
    isPlaying,
    isLost,
    isBroken,
    isReady,
    pausedAt,
    setPausedAt,
    seek,
    pause: () => video?.pause(),
    /** The time of the frame that was shown last. */
    frameAt: () => floorToMillisecond(lastFrame.current ?? video?.currentTime ?? 0),
    currentTime: () => floorToMillisecond(video?.currentTime ?? 0),
    /** Gives the time of the frame that it leads to. */
    step: (frames: 1 | -1): number => {
      // Counts from the waiting target if there is one, so quick presses add up: with 2 s waiting,
      // a step forward aims at 2 s plus one `frameStep`.
      const at = clamp((heldSeek.current ?? video?.currentTime ?? 0) + frames * frameStep, 0, length);
      seek(at);
      return at;
    },
    toggle: () => {
      if (!isReady) return;
      // A refusal leaves it paused, which shows.
      if (video.paused) video.play().catch(() => {});
      else video.pause();
    },
  };
}

function sendTo(video: HTMLVideoElement, seconds: number): void {
  video.currentTime = seconds;
}

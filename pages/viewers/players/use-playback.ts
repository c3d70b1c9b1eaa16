/*
 * Keeps a media element in step with a wish to play. Toggling, stopping and a freshly opened sound
 * change the wish, and an effect turns it into play() or pause(). Mute and volume come from a
 * store that players share, except that a sound stays unmuted at full volume. The caller has to
 * report readiness, duration and scrubbing through the returned setters, as nothing here listens
 * for them.
 */
import { useCallback, useEffect, useMemo, useState, useSyncExternalStore } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import { claimPlayback, sharedVolume } from "~/pages/ui/media/playback.ts";
import { mediaPlayhead } from "./media-playhead.ts";
import { isFreshlyOpened, watchOpenedPath } from "./opened-path.ts";
import { frameStep } from "./playback-speed.ts";
import type { SoundReference } from "./use-sound-peaks.ts";

interface PlaybackOptions {
  readonly media: HTMLVideoElement | null;
  /** Present for a sound. */
  readonly sound: SoundReference | undefined;
  /** The person opened this medium: it may start by itself. */
  readonly isOpened: boolean;
  readonly isActive: boolean;
  readonly isVisible: boolean;
}

/** Plays a medium while the person wants it to, it is in view, and no other is heard. */
export function usePlayback({ media, sound, isOpened, isActive, isVisible }: PlaybackOptions) {
  const isSound = sound !== undefined;
  const [isWanted, setWanted] = useState(
    () => isOpened && (sound ? isFreshlyOpened(sound) : !prefersReducedMotion()),
  );
  const [isReady, setReady] = useState(false);
  const [isScrubbing, setScrubbing] = useState(false);
  const [duration, setDuration] = useState(0);
  /** The platform let it start only without sound. */
  const [isSilenced, setSilenced] = useState(false);
  const shared = useSyncExternalStore(sharedVolume.watch, sharedVolume.read);
  const isMuted = !isSound && (shared.muted || isSilenced);
  const volume = isSound ? 1 : shared.volume;

  const soundPath = isOpened ? sound?.path : undefined;
  useEffect(
    () => (soundPath === undefined ? undefined : watchOpenedPath(soundPath, () => setWanted(true))),
    [soundPath],
  );
  useEffect(() => {
    if (media) Object.assign(media, { muted: isMuted, volume });
  }, [media, isMuted, volume]);

  // Going out of view pauses without touching the wish, so the medium plays on when it is back.
  const isRunning = isWanted && isActive && isVisible;
  useEffect(() => {
    if (!media || !isReady) return;
    if (!isRunning || isScrubbing) {
      media.pause();
      return;
    }
    media.play().catch(async (error: unknown) => {
      const name = error instanceof DOMException ? error.name : "";
      // The player was paused or got another file before it began. That change counts.
      if (name === "AbortError") return;
      // A refusal is tried once more without sound. If the element was muted already, that can't
      // help, and the wish is dropped.
      if (name !== "NotAllowedError" || media.muted) {
        setWanted(false);
        return;
      }
      // Set on the element directly, because the state below reaches it only with a later effect,
      // too late for the second play().
      media.muted = true;
      setSilenced(true);
      await media.play().catch(() => setWanted(false));
    });
  }, [media, isReady, isRunning, isScrubbing]);
  const isHeard = isRunning && !isMuted;
  useEffect(() => (isHeard ? claimPlayback(() => setWanted(false)) : undefined), [isHeard]);

  const seek = useCallback(
    (seconds: number) => {
      // Until the duration is known, a seek is dropped: clamping between 0 and 0 would send the
      // medium back to its start.
      if (media && duration > 0) sendTo(media, clamp(seconds, 0, duration));
    },
    [media, duration],
  );
  const setVolume = useCallback((change: Parameters<typeof sharedVolume.set>[0]) => {
    // Otherwise a film that could start only without sound would stay muted whatever the shared
    // volume says.
    setSilenced(false);
    sharedVolume.set(change);
  }, []);
  const toggle = useCallback(() => {
    if (isReady) setWanted((before) => !before);
  }, [isReady]);
  return {
    playhead: useMemo(() => media && mediaPlayhead(media), [media]),
    isWanted,
    isReady,
    setReady,
    duration,
    setDuration,
    setScrubbing,
    isMuted,
    volume,
    seek,
    toggle,
    stop: () => setWanted(false),
    setVolume: (next: number) => setVolume({ muted: next === 0, volume: next }),
    mute: () => {
      if (!isSound) setVolume({ muted: !isMuted });
    },
    skip: (seconds: number) => seek((media?.currentTime ?? 0) + seconds),
    step: (frames: number) => {
      // Drops the wish first, or the film would run on from the frame that was stepped to.
      setWanted(false);
      seek((media?.currentTime ?? 0) + frames * frameStep);
    },
  };
}

function sendTo(media: HTMLMediaElement, seconds: number): void {
  media.currentTime = seconds;
}

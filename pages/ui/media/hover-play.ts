import { useEffect, useRef } from "react";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import { attachMediaSource } from "./media-source.ts";
import { claimPlayback, sharedVolume } from "./playback.ts";

const stillSeconds = 0.5;

/** Plays a video while its tile is pointed at or has the focus. Without a poster, a still of it shows otherwise. */
export function useHoverPlay(url: string | undefined, hasPoster: boolean) {
  const ref = useRef<HTMLVideoElement>(null);
  const release = useRef<() => void>(undefined);
  const detach = useRef<() => void>(undefined);
  const end = (): void => {
    release.current?.();
    release.current = undefined;
  };
  useEffect(() => {
    const video = ref.current;
    if (!video || !url) return undefined;
    if (!hasPoster) detach.current = attachMediaSource(video, `${url}#t=${stillSeconds}`);
    return () => {
      release.current?.();
      release.current = undefined;
      detach.current?.();
      detach.current = undefined;
    };
  }, [url, hasPoster]);

  const start = async (): Promise<void> => {
    const video = ref.current;
    // A press on the tile focuses what the pointer has started already.
    if (!video?.paused || !url || prefersReducedMotion()) return;
    detach.current ??= attachMediaSource(video, url);
    const { volume, muted } = sharedVolume.read();
    Object.assign(video, { volume, muted });
    if (!muted) release.current = claimPlayback(() => video.pause());
    try {
      await video.play();
    } catch (error) {
      if (!(error instanceof DOMException && error.name === "NotAllowedError")) return;
      end();
      video.muted = true;
      await video.play().catch(() => undefined);
    }
    if (!video.paused) video.dataset["playing"] = "";
  };
  const stop = (): void => {
    const video = ref.current;
    if (!video?.hasAttribute("src")) return;
    video.pause();
    end();
    video.currentTime = hasPoster ? 0 : stillSeconds;
    delete video.dataset["playing"];
  };
  const listeners = url
    ? { onPointerEnter: () => void start(), onFocus: () => void start(), onPointerLeave: stop, onBlur: stop }
    : {};
  return { ref, listeners };
}

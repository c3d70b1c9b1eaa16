/*
 * Keeps the frames of one url at a time and hands out a function that makes them on demand.
 */
import { useEffect, useMemo } from "react";
import { createHoverFrames, type FrameSource } from "./hover-frames.ts";

/** The frames of whatever a media element shows, made when somebody first asks for them. */
export function useFrameCache(media: HTMLMediaElement | null): () => FrameSource | undefined {
  const cache = useMemo(() => createFrameCache(media), [media]);
  // Releases the frames when the media element changes or the component goes.
  useEffect(() => cache.release, [cache]);
  return cache.frames;
}

function createFrameCache(media: HTMLMediaElement | null) {
  let current: { readonly url: string; readonly frames: FrameSource } | undefined;
  const release = (): void => {
    current?.frames.release();
    current = undefined;
  };
  return {
    release,
    frames(this: void): FrameSource | undefined {
      // The current source is empty until the browser has picked one, hence the fallback.
      const url = media?.currentSrc || media?.src;
      // Another url releases the former frames first; no url leaves nothing cached.
      if (current?.url !== url) {
        release();
        if (url) current = { url, frames: createHoverFrames(url) };
      }
      return current?.frames;
    },
  };
}

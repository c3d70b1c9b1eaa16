import { useEffect, useRef } from "react";
import { attachMediaSource } from "~/pages/ui/media/media-source.ts";

/**
 * Has an element play what lies at an address. Another address of the same medium goes on where the one before was, and
 * plays if that did. The first one begins at `start`, in seconds.
 */
export function useMediaSource(media: HTMLMediaElement | null, src: string | undefined, start = 0): void {
  const left = useRef({ at: start, isPlaying: false });
  useEffect(() => {
    if (!media || !src) return undefined;
    const { at, isPlaying } = left.current;
    const detach = attachMediaSource(media, at ? `${src.split("#", 1)[0]}#t=${at}` : src);
    // A refusal leaves it paused, which shows.
    if (isPlaying) media.play().catch(() => undefined);
    return () => {
      // What never began is still to begin where it was told to.
      if (media.readyState > 0) left.current.at = media.currentTime;
      detach();
    };
  }, [media, src]);
  useEffect(() => {
    if (!media) return undefined;
    const end = new AbortController();
    const note = (): void => {
      // A failure pauses it, too, and nobody meant that.
      if (!media.error) left.current.isPlaying = !media.paused;
    };
    for (const type of ["play", "pause"]) media.addEventListener(type, note, { signal: end.signal });
    return () => {
      end.abort();
      left.current = { at: start, isPlaying: false };
    };
  }, [media, start]);
}

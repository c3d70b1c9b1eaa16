import { useEffect, useRef } from "react";
import { attachMediaSource } from "~/pages/ui/media/media-source.ts";

/**
 * Has an element play what lies at an address. Another address of the same medium goes on where the one before was, and
 * plays if that did.
 */
export function useMediaSource(media: HTMLMediaElement | null, src: string | undefined): void {
  const left = useRef<{
    readonly media: HTMLMediaElement;
    readonly at: number;
    readonly wasPlaying: boolean;
  }>(undefined);
  useEffect(() => {
    if (!media || !src) return undefined;
    const { at = 0, wasPlaying = false } = left.current?.media === media ? left.current : {};
    const detach = attachMediaSource(media, at ? `${src.split("#", 1)[0]}#t=${at}` : src);
    // A refusal leaves it paused, which shows.
    if (wasPlaying) media.play().catch(() => undefined);
    return () => {
      left.current = { media, at: media.currentTime, wasPlaying: !media.paused };
      detach();
    };
  }, [media, src]);
}

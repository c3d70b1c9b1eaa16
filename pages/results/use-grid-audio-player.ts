import { useCallback, useEffect, useRef, useState } from "react";
import { attachMediaSource } from "~/pages/ui/media/media-source.ts";
import { claimPlayback, sharedVolume } from "~/pages/ui/media/playback.ts";

interface Heard {
  readonly key: string;
  readonly phase: "loading" | "playing" | "paused";
  readonly player: HTMLVideoElement;
}

/** One player for all sounds of a grid: the next one takes the place of the last. */
export function useGridAudioPlayer() {
  const [heard, setHeard] = useState<Heard>();
  const open = useRef<{
    readonly key: string;
    readonly player: HTMLVideoElement;
    readonly close: () => void;
  }>(undefined);
  const end = useCallback(() => {
    open.current?.close();
    open.current = undefined;
  }, []);
  useEffect(() => end, [end]);

  const toggle = (key: string, url: string): void => {
    let sound = open.current;
    if (sound?.key !== key) {
      end();
      sound = { key, ...openSound(url, (phase) => setHeard(phase && { key, ...phase })) };
      open.current = sound;
    }
    const { player } = sound;
    // A sound that can't be played ends with its error event.
    if (player.paused) player.play().catch(() => undefined);
    else player.pause();
  };
  return { heard, toggle };
}

function openSound(url: string, tell: (heard: Omit<Heard, "key"> | undefined) => void) {
  const player = document.createElement("video");
  const leaving = new AbortController();
  let release: (() => void) | undefined;
  const end = (): void => {
    release?.();
    release = undefined;
  };
  const listeners = {
    play: () => {
      end();
      release = claimPlayback(() => player.pause());
      tell({ phase: "loading", player });
    },
    playing: () => tell({ phase: "playing", player }),
    waiting: () => tell({ phase: "loading", player }),
    pause: () => {
      end();
      tell({ phase: "paused", player });
    },
    ended: () => {
      player.currentTime = 0;
    },
    error: () => {
      end();
      tell(undefined);
    },
  };
  for (const [type, listener] of Object.entries(listeners))
    player.addEventListener(type, listener, { signal: leaving.signal });
  const follow = (): void => void Object.assign(player, sharedVolume.read());
  follow();
  const unfollow = sharedVolume.watch(follow);
  const detach = attachMediaSource(player, url);
  return {
    player,
    close: () => {
      leaving.abort();
      unfollow();
      end();
      player.pause();
      detach();
    },
  };
}

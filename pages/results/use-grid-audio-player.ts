/*
 * Plays the sounds of a grid through one media element at a time. Toggling a new sound stores it,
 * which makes a new element that an effect starts; toggling the same one plays or pauses it. The
 * phase follows the element's events and not the presses, so a pause that comes through the
 * playback claim shows too.
 */
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { useSteadyAddress } from "~/pages/repositories/use-steady-address.ts";
import { claimPlayback, sharedVolume } from "~/pages/ui/media/playback.ts";
import { useMediaSource } from "~/pages/viewers/players/use-media-source.ts";

interface GridSound {
  readonly key: string;
  readonly url: string;
  readonly renew: (() => Promise<string>) | undefined;
}

type Phase = "loading" | "playing" | "paused";

/** One player for all sounds of a grid: the next one takes the place of the last. */
export function useGridAudioPlayer() {
  const [sound, setSound] = useState<GridSound>();
  const { key = "", url, renew } = sound ?? {};
  const { src, isBroken, onError } = useSteadyAddress({ item: key, url, renew });
  // Only the key makes a new element, so a renewed address for the same sound keeps the player.
  const player = useMemo(() => (key ? document.createElement("video") : null), [key]);
  const phase = usePhase(player, onError);
  useMediaSource(player, src);
  useEffect(() => {
    play(player);
    // An element outside the page goes on sounding until it is paused.
    return () => player?.pause();
  }, [player]);

  const toggle = (next: GridSound): void => {
    if (next.key !== key) setSound(next);
    else if (player?.paused) play(player);
    else player?.pause();
  };
  return { heard: player && !isBroken ? { key, phase, player } : undefined, toggle };
}

function play(player: HTMLVideoElement | null): void {
  // A sound that can't be played tells so by an event.
  player?.play().catch(() => undefined);
}

/** What a player is at. While it plays, no other is heard. */
function usePhase(player: HTMLVideoElement | null, onError: () => void): Phase {
  const [phase, setPhase] = useState<Phase>("loading");
  const fail = useEffectEvent(onError);
  useEffect(() => {
    if (!player) return undefined;
    const leaving = new AbortController();
    let release: (() => void) | undefined;
    // Clearing release lets this run twice without harm, as when a pause is followed by the
    // cleanup.
    const end = (): void => {
      release?.();
      release = undefined;
    };
    const listeners = {
      play: () => {
        end();
        release = claimPlayback(() => player.pause());
        setPhase("loading");
      },
      playing: () => setPhase("playing"),
      waiting: () => setPhase("loading"),
      pause: () => {
        end();
        setPhase("paused");
      },
      // The browser fires pause before ended, so the phase is already paused here and only the
      // position goes back.
      ended: () => {
        player.currentTime = 0;
      },
      error: () => {
        setPhase("loading");
        fail();
      },
    };
    for (const [type, listener] of Object.entries(listeners))
      player.addEventListener(type, listener, { signal: leaving.signal });
    const follow = (): void => void Object.assign(player, sharedVolume.read());
    follow();
    const unfollow = sharedVolume.watch(follow);
    return () => {
      // With the listeners gone, a later pause event can't give up the claim any more, so the
      // cleanup calls end itself.
      leaving.abort();
      unfollow();
      end();
    };
  }, [player]);
  return phase;
}

import { useEffect, useState } from "react";
import type { Playhead } from "~/pages/viewers/players/media-playhead.ts";

/** Where a video is: exactly while it stands still, and in tenths while it plays, since people read along. */
export function usePlayheadSeconds(playhead: Playhead | null, isPlaying: boolean): number {
  const [seconds, setSeconds] = useState(0);
  useEffect(() => {
    if (!playhead) return undefined;
    const follow = (at: number) => setSeconds(isPlaying ? Math.round(at * 10) / 10 : at);
    follow(playhead.at());
    return playhead.follow(follow);
  }, [playhead, isPlaying]);
  return seconds;
}

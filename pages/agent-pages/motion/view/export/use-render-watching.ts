/*
 * Moves the player along with a running render, so that the piece shows the frame reached last.
 * Each new frame count pauses the player, picks the rendered version and jumps to the matching
 * moment.
 */
import { useEffect, useEffectEvent, useState } from "react";
import type { PiecePlayer } from "../use-piece-player.ts";
import type { PieceVersions } from "../use-piece-versions.ts";
import type { Export } from "./use-export.ts";

interface RenderWatchingOptions {
  readonly video: Export;
  readonly player: PiecePlayer;
  readonly versions: PieceVersions;
  /** The person does something else with the piece. */
  readonly isElsewhere: boolean;
}

const framesPerSecond = 30;

/** Shows a render as it grows, until the person looks elsewhere. */
export function useRenderWatching({ video, player, versions, isElsewhere }: RenderWatchingOptions) {
  const { queued, frames } = video;
  // Holds which render was left, not just that one was, so the next export is watched again
  // without a reset.
  const [left, setLeft] = useState<string>();
  const isWatching = queued !== undefined && left !== queued.at && !isElsewhere;
  const show = useEffectEvent((done: number) => {
    player.pause();
    player.setPreview(undefined);
    versions.choose(versions.versions.findLast((one) => one.revision === queued?.revision)?.number);
    // Frames become seconds: 45 finished frames lead to 1.5.
    player.shift(done / framesPerSecond);
  });
  const done = isWatching ? frames?.done : undefined;
  useEffect(() => {
    if (done !== undefined) show(done);
  }, [done]);
  return { isWatching, leave: () => setLeft(queued?.at), watch: () => setLeft(undefined) };
}

/*
 * Draws a sound's wave with a time below it. With a player, both follow its playhead; without one,
 * the wave rests at 0 and the time is the whole length.
 */
import { useMemo } from "react";
import { formatMediaTime } from "~/pages/ui/format.ts";
import { mediaPlayhead, type Playhead } from "../players/media-playhead.ts";
import { PlayerTime } from "../players/player-time.tsx";
import { SoundWave } from "../players/sound-wave.tsx";
import { type SoundReference, useSoundPeaks } from "../players/use-sound-peaks.ts";

interface SoundWaveTileProps {
  readonly sound: SoundReference | undefined;
  /** What plays it right now. */
  readonly player: HTMLVideoElement | undefined;
}

/**
 * Kept outside the component so that it is the same object on each render. It never moves, so
 * following it needs no subscription.
 */
const still: Playhead = { at: () => 0, follow: () => () => undefined };

/** A sound as one can see it, with how much of it has been played. */
export function SoundWaveTile({ sound, player }: SoundWaveTileProps) {
  const wave = useSoundPeaks(sound);
  const playhead = useMemo(() => (player ? mediaPlayhead(player) : still), [player]);
  // This also stays when there turn out to be no peaks, not just while they load.
  if (!wave) return <span className="shimmer absolute inset-0" />;
  // 600 peaks at 20 per second make 30 seconds, so no media element is needed to know the length.
  const length = wave.peaks.length / wave.perSecond;
  return (
    <>
      <span className="absolute inset-x-4 inset-y-1/4">
        <SoundWave key={player ? "heard" : "still"} wave={wave} playhead={playhead} duration={length} />
      </span>
      <span className="absolute start-2 bottom-2">
        {player ? (
          <PlayerTime playhead={playhead} duration={length} />
        ) : (
          <span className="px-1 text-xs text-fg-secondary tabular-nums">{formatMediaTime(length)}</span>
        )}
      </span>
    </>
  );
}

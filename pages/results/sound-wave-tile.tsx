/*
 * Draws a sound as a row of bars and marks how much of it has been played. Two equal rows lie over
 * each other, and the upper, stronger one is clipped by a CSS variable. An effect writes that
 * variable straight to the element as the playhead moves, so progress needs no new render of the
 * bars. Until the peaks are there, made-up bars stand in at half strength and no length is shown.
 */
import { type CSSProperties, useEffect, useMemo, useRef } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { formatMediaTime } from "~/pages/ui/format.ts";
import { mediaPlayhead } from "~/pages/viewers/players/media-playhead.ts";
import { PlayerTime } from "~/pages/viewers/players/player-time.tsx";
import { type SoundReference, useSoundPeaks } from "~/pages/viewers/players/use-sound-peaks.ts";
import { soundBars, waitingBars } from "./sound-bars.ts";

interface SoundWaveTileProps {
  readonly sound: SoundReference | undefined;
  /** What plays it right now. */
  readonly player?: HTMLVideoElement | undefined;
  /** How many bars there are. */
  readonly count?: number;
  /** Says how long the sound is. */
  readonly length?: boolean;
}

/** A sound as one can see it from afar, with how much of it has been played. */
export function SoundWaveTile({ sound, player, count = 24, length = true }: SoundWaveTileProps) {
  const wave = useSoundPeaks(sound);
  const bars = useMemo(() => (wave ? soundBars(wave.peaks, count) : waitingBars(count)), [wave, count]);
  // Kept per player, since a new playhead on each render would make the effect below start over
  // each time.
  const playhead = useMemo(() => player && mediaPlayhead(player), [player]);
  // 300 peaks at 10 per second make 30 seconds; 0 while there is no wave.
  const seconds = wave ? wave.peaks.length / wave.perSecond : 0;
  const played = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    const show = (at: number): void => {
      // A media element's duration is NaN before its metadata are in and Infinity for an endless
      // stream, so the wave's length steps in. If that is 0 too, 1 keeps 0 / 0 out of the style.
      const whole = player && Number.isFinite(player.duration) ? player.duration : seconds || 1;
      // At 15 of 60 seconds this is 0.25, and the clip cuts 75% off the end.
      played.current!.style.setProperty("--played", `${Math.min(1, at / whole)}`);
    };
    // Without a player this is the only write. Were the variable unset, the clip would be invalid
    // and the whole row would look played.
    show(playhead?.at() ?? 0);
    // What follow gives back is run as the effect's cleanup, before another playhead is followed
    // and on unmount.
    return playhead?.follow(show);
  }, [playhead, player, seconds]);
  return (
    <>
      <span
        aria-hidden
        data-waiting={!wave || undefined}
        className="absolute inset-x-[12%] inset-y-1/4 text-fg-tertiary data-waiting:opacity-50"
      >
        <Bars bars={bars} className="opacity-40" />
        <span
          ref={played}
          className="absolute inset-0 [clip-path:inset(0_calc(100%-var(--played)*100%)_0_0)]"
        >
          <Bars bars={bars} className="text-fg" />
        </span>
      </span>
      {length && wave && (
        <span className="absolute start-2 bottom-2">
          {playhead ? (
            <PlayerTime playhead={playhead} duration={seconds} />
          ) : (
            <span className="px-1 text-xs text-fg-secondary tabular-nums">{formatMediaTime(seconds)}</span>
          )}
        </span>
      )}
    </>
  );
}

/**
 * The bars share 60% of the width and the gaps take the rest: 24 bars are 2.5% wide each.
 */
function Bars({ bars, className }: { readonly bars: readonly number[]; readonly className: string }) {
  return (
    <span className={cn("absolute inset-0 flex items-center justify-between", className)}>
      {bars.map((height, index) => (
        <span
          // Bars never change their order.
          // oxlint-disable-next-line react/no-array-index-key
          key={index}
          style={{ height: `${height * 100}%`, width: `${60 / bars.length}%` } satisfies CSSProperties}
          className="rounded-full bg-current"
        />
      ))}
    </span>
  );
}

/*
 * Draws the bar above the timeline: play or pause, the running time with the scene's label, the
 * zoom controls and, where there is sound, a mute button. The time and the label are written
 * straight into their elements by a follower of the player's clock, so they change without a
 * render. The zoom is held by the caller: keys, buttons and slider each work out a wanted zoom
 * from the current one and hand it to `onZoom`, and the new value comes back as a prop.
 */
import { type Ref, type RefObject, useEffect, useRef } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { Button } from "~/pages/ui/button.tsx";
import { formatMediaTime, formatNoteTime } from "~/pages/ui/format.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { MutedIcon, PauseIcon, PlayIcon, SoundOnIcon, ZoomInIcon, ZoomOutIcon } from "~/pages/ui/icons.tsx";
import { Slider } from "~/pages/ui/slider.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import type { PieceFacts } from "../piece-signals.ts";
import { sceneLabelAt } from "../scene-moments.ts";
import type { PiecePlayer } from "../use-piece-player.ts";
import { mostZoom, zoomStep } from "./geometry.ts";

export interface TimelineSound {
  readonly muted: boolean;
  readonly onMute: () => void;
}

interface TimelineHeadProps {
  readonly ref: Ref<HTMLDivElement>;
  readonly scope: RefObject<HTMLElement | null>;
  readonly piece: PieceFacts;
  readonly player: PiecePlayer;
  /**
   * Left undefined, the mute button isn't drawn.
   */
  readonly sound: TimelineSound | undefined;
  /**
   * Runs from 1, the whole piece in view, to `mostZoom`; the slider's logarithm relies on it.
   */
  readonly zoom: number;
  /**
   * May be asked for a zoom outside that range, as the keys don't check the ends; the receiver has
   * to clamp it.
   */
  readonly onZoom: (zoom: number) => void;
  readonly onToggle: () => void;
}

/** The time, the scene, and how large the timeline is drawn. */
export function TimelineHead(props: TimelineHeadProps) {
  const { ref, scope, piece, player, sound, zoom, onZoom, onToggle } = props;
  const { isPlaying, clock } = player;
  const time = useRef<HTMLElement>(null);
  const scene = useRef<HTMLSpanElement>(null);
  // Both elements render empty, so the current time is written once before following. New scenes
  // need a new follower, or the labels would come from the old ones.
  useEffect(() => {
    const show = (seconds: number): void => {
      time.current!.textContent = formatNoteTime(seconds);
      scene.current!.textContent = sceneLabelAt(piece.scenes, seconds);
    };
    show(clock.at());
    // What `follow` returns ends the following when the effect is cleaned up.
    return clock.follow(show);
  }, [clock, piece.scenes]);
  useShortcuts("motion", scope, {
    "motion.zoomIn": () => onZoom(zoom * zoomStep),
    "motion.zoomOut": () => onZoom(zoom / zoomStep),
    "motion.fit": () => onZoom(1),
  });
  // The slider is logarithmic, so equal travel multiplies the zoom equally: 0 is zoom 1, 1 is
  // `mostZoom`, and the middle is its square root (with a `mostZoom` of 16, 0.5 would give 4). The
  // exact comparisons that disable buttons work because the zoom is clamped to those very ends.
  return (
    <div ref={ref} className="flex h-11 shrink-0 items-center gap-1 px-2">
      <IconButton label={isPlaying ? "Pause" : "Play"} shortcut="motion.play" onClick={onToggle}>
        {isPlaying ? <PauseIcon className="fill-current" /> : <PlayIcon className="fill-current" />}
      </IconButton>
      <span className="shrink-0 px-1 text-xs text-fg-secondary tabular-nums">
        <b ref={time} className="font-medium text-fg" /> / {formatMediaTime(piece.duration)}
      </span>
      <span
        ref={scene}
        className="min-w-0 flex-1 truncate text-xs text-fg-secondary @max-[520px]:invisible"
      />
      <IconButton
        label="Zoom out"
        shortcut="motion.zoomOut"
        disabled={zoom === 1}
        onClick={() => onZoom(zoom / zoomStep)}
      >
        <ZoomOutIcon />
      </IconButton>
      <Slider
        label="Zoom"
        min={0}
        max={1}
        step={0.001}
        value={Math.log(zoom) / Math.log(mostZoom)}
        valueText={`${zoom.toFixed(1)}×`}
        onValueChange={(value) => onZoom(mostZoom ** value)}
        // Its knob is placed by its size, which it keeps while there is no room for it.
        className="@max-[520px]:invisible @max-[520px]:absolute"
      />
      <IconButton
        label="Zoom in"
        shortcut="motion.zoomIn"
        disabled={zoom === mostZoom}
        onClick={() => onZoom(zoom * zoomStep)}
      >
        <ZoomInIcon />
      </IconButton>
      <Tooltip label="Fit the whole piece" shortcut="motion.fit">
        <Button variant="dim" size="xs" disabled={zoom === 1} focusableWhenDisabled onClick={() => onZoom(1)}>
          Fit
        </Button>
      </Tooltip>
      {sound && (
        <IconButton
          label={sound.muted ? "Unmute" : "Mute"}
          shortcut="motion.mute"
          aria-pressed={sound.muted}
          onClick={sound.onMute}
        >
          {sound.muted ? <MutedIcon /> : <SoundOnIcon />}
        </IconButton>
      )}
    </div>
  );
}

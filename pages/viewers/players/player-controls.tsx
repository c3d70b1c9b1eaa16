/*
 * Lays out the track and, below it, a toolbar for playing, volume, time, chapters, speed and full
 * screen. Track, time and chapter menu share one playhead, so they follow the same position. While
 * the stage fills the screen, a portal moves the controls into it, and they fade when idle during
 * play. Two effects attend to that change: one watches for idleness, the other rescues the focus.
 */
import { useEffect, useMemo, useRef } from "react";
import { createPortal } from "react-dom";
import { cn } from "~/pages/ui/class-names.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { PauseIcon, PlayIcon } from "~/pages/ui/icons.tsx";
import type { ShortcutId } from "~/pages/ui/tooltip.tsx";
import { useFullscreenElement } from "~/pages/ui/use-fullscreen-element.ts";
import { ChaptersMenu } from "./chapters-menu.tsx";
import { chaptersWithin } from "./chapters.ts";
import { FullscreenButton } from "./fullscreen-button.tsx";
import type { FrameSource } from "./hover-frames.ts";
import { followIdle } from "./idle-controls.ts";
import { MediaScrubber, type MediaScrubberProps, videoAspect } from "./media-scrubber.tsx";
import { PlayerTime } from "./player-time.tsx";
import { MediaSpeedMenu, type PlaybackSpeed, SpeedMenu } from "./speed-menu.tsx";
import { useFrameCache } from "./use-frame-cache.ts";
import { VolumeControl, type VolumeControlProps } from "./volume-control.tsx";

/**
 * The omitted props are settled here: frames come as an object instead of a function, the aspect
 * is worked out, and there is no wave.
 */
interface PlayerControlsProps extends Omit<MediaScrubberProps, "wave" | "frames" | "aspect"> {
  /** What there is to see of something other than a video. */
  readonly frames?: FrameSource | undefined;
  readonly isPlaying: boolean;
  /** Absent for what is silent. */
  readonly sound?: VolumeControlProps | undefined;
  /** Absent for a media element, which keeps its own. */
  readonly speed?: PlaybackSpeed;
  /** The command that plays and pauses here. */
  readonly playCommand?: ShortcutId;
  /** What fills the screen; the controls move into it then. */
  readonly stage: HTMLElement | null;
}

const idleMs = 2000;

/** The controls of a video: its track, and below it everything else. */
export function PlayerControls({
  isPlaying,
  sound,
  speed,
  playCommand,
  stage,
  frames: stills,
  ...scrubber
}: PlayerControlsProps) {
  const { playhead, duration, disabled, onToggle, onSeek, media } = scrubber;
  const bar = useRef<HTMLDivElement>(null);
  // Called even when frames are given, as hooks may not be conditional; it creates nothing until
  // its function is called.
  const ownFrames = useFrameCache(media);
  // Given frames win over the media's own. Wrapping them in a function gives the track and the
  // chapter menu one shape for both cases.
  const frames = useMemo(() => (stills ? () => stills : ownFrames), [stills, ownFrames]);
  // The aspect of given frames comes first, then the video's, then 16 / 9 while the video's width
  // is unknown.
  const aspect = stills?.aspect ?? videoAspect(media);
  const isFull = useFullscreenElement(stage);
  // The menus get this too: a popup left outside the full-screen element would be covered by it.
  const container = isFull ? (stage ?? undefined) : undefined;
  const chapters = chaptersWithin(scrubber.chapters ?? [], duration);
  useEffect(() => {
    // Pausing or leaving full screen ends the watch through the cleanup. Entering full screen
    // replaces the bar, and as refs are set before effects run, the new bar is the one watched.
    if (!isFull || !isPlaying || !stage) return undefined;
    return followIdle(stage, bar.current!, idleMs).stop;
  }, [isFull, isPlaying, stage]);
  // Holds the last handled value, so that mounting does not take the focus; a real change of full
  // screen is needed.
  const wasFull = useRef(isFull);
  useEffect(() => {
    if (wasFull.current === isFull) return;
    wasFull.current = isFull;
    // In full screen the controls are other elements. If the old ones had the focus, it is lost.
    if (document.activeElement === document.body) stage?.focus({ preventScroll: true });
  }, [isFull, stage]);

  const controls = (
    <div
      ref={bar}
      data-overlay=""
      className={cn(
        "@container grid w-full px-3 pt-1 pb-2",
        isFull &&
          "absolute inset-x-0 bottom-0 z-10 mx-auto mb-4 max-w-224 rounded-xl bg-overlay shadow-ui-overlay transition-opacity data-idle:not-hover:not-focus-within:not-has-data-popup-open:opacity-0",
      )}
    >
      <MediaScrubber {...scrubber} frames={frames} aspect={aspect} />
      <div role="toolbar" aria-label="Playback" className="flex min-w-0 items-center gap-0.5">
        <IconButton
          label={isPlaying ? "Pause" : "Play"}
          shortcut={playCommand ?? "viewer.play"}
          disabled={disabled}
          onClick={onToggle}
        >
          {isPlaying ? <PauseIcon className="fill-current" /> : <PlayIcon className="fill-current" />}
        </IconButton>
        {sound && <VolumeControl {...sound} />}
        <PlayerTime playhead={playhead} duration={duration} />
        {chapters.length > 0 && (
          <ChaptersMenu
            chapters={chapters}
            playhead={playhead}
            duration={duration}
            onSeek={onSeek}
            frames={frames}
            aspect={aspect}
            container={container}
          />
        )}
        <span className="flex-1" />
        {speed && <SpeedMenu {...speed} container={container} />}
        {media && <MediaSpeedMenu media={media} container={container} />}
        <FullscreenButton stage={stage} />
      </div>
    </div>
  );
  // Going between inline and portal mounts the controls anew, so state kept inside them starts
  // over.
  return container ? createPortal(controls, container) : controls;
}

/*
 * Lays out a piece over time: a head with controls, a column of icons that stays at the left, and
 * a scrolling area with the ruler, the pictures, the given lanes and an overlay. The zoom hook
 * turns the measured width into a scale in pixels a second, from which the lanes get their heights
 * and contents. Pointer presses on the area go through the scrubbing hook and come out as
 * `onSeek`. The playhead and the hover marks are moved by writing to their elements, so neither a
 * frame nor a pointer move needs a render here.
 */
import {
  type ComponentType,
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  type Ref,
  type RefObject,
  useEffect,
  useRef,
  useState,
} from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { formatNoteTime } from "~/pages/ui/format.ts";
import { AddIcon, iconSize, VideoIcon } from "~/pages/ui/icons.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import type { LoadedStoryboard } from "../../data/storyboard-query.ts";
import type { PieceFacts } from "../piece-signals.ts";
import type { PiecePlayer } from "../use-piece-player.ts";
import { hoverLabelLeft, insetStart, pixelsPerSecond } from "./geometry.ts";
import { PictureLane } from "./picture-lane.tsx";
import { Ruler, type RulerHandle } from "./ruler.tsx";
import { TimelineHead, type TimelineSound } from "./timeline-head.tsx";
import { useScrubbing } from "./use-scrubbing.ts";
import { useTimelineZoom } from "./use-timeline-zoom.ts";

/** A row of the timeline, for a given number of pixels a second. */
export interface Lane {
  /**
   * Also the React key of the row and of its icon, so two lanes must not share a name.
   */
  readonly name: string;
  readonly icon: ComponentType<{ readonly size?: number | string }>;
  /** In pixels; `fitted` is the scale at which the whole piece is in view. */
  readonly height: (scale: number, fitted: number) => number;
  /**
   * Drawn inside a box that already has the lane's height and spans the whole piece.
   */
  readonly content: (scale: number) => ReactNode;
}

interface TimelineProps {
  /** Where its keys count. */
  readonly scope: RefObject<HTMLElement | null>;
  readonly head: Ref<HTMLDivElement>;
  readonly piece: PieceFacts;
  readonly player: PiecePlayer;
  readonly storyboard: LoadedStoryboard | undefined;
  readonly sound: TimelineSound | undefined;
  /** Under the picture. */
  readonly lanes: readonly Lane[];
  readonly onToggle: () => void;
  readonly onSeek: (seconds: number) => void;
  readonly onAdd: () => void;
  /** What lies over the lanes, placed in shares of the piece's length. */
  readonly children: ReactNode;
}

/**
 * Sizes only the icon's cell. The picture lane isn't given this number, so the icon lines up with
 * it only while both agree.
 */
const pictureHeight = 52;
/** Around the time under the pointer, where the labels of the ruler fade. */
const hoverMargin = 4;

/** A piece over time: its scenes, its sounds, and what is noted about them. */
export function Timeline(props: TimelineProps) {
  const { scope, head, piece, player, storyboard, sound, lanes, onToggle, onSeek, onAdd, children } = props;
  const { duration, scenes } = piece;
  const { clock, isPlaying, seconds } = player;
  // State and not refs: the zoom hook's effects have to run again once these elements exist, and
  // setting a ref causes no render.
  const [viewport, setViewport] = useState<HTMLDivElement | null>(null);
  const [labels, setLabels] = useState<HTMLDivElement | null>(null);
  const { width, zoom, scale, zoomTo } = useTimelineZoom({
    viewport,
    labels,
    duration,
    clock,
    isPlaying,
    seconds,
  });
  // The scale at zoom 1 for the same width. Lanes compare it with `scale` to choose their height.
  const fitted = pixelsPerSecond(width, 1, duration);
  // Its left edge is second 0 and its right edge is `duration`. Pointer positions are measured
  // against it, and the marks are placed in percent of it.
  const area = useRef<HTMLDivElement>(null);
  const { listeners, secondsAt } = useScrubbing({
    lanes: area,
    duration,
    isZoomed: zoom > 1,
    onSeek,
    onHold: player.hold,
  });
  const { slider, playhead, plus } = usePlayheadMarks(player, duration);

  const ruler = useRef<RulerHandle>(null);
  const hover = useRef<HTMLSpanElement>(null);
  const hoverLabel = useRef<HTMLSpanElement>(null);
  // Follows the pointer with a line and a time label. A touch is skipped, as a finger doesn't
  // hover.
  const showHover = (event: PointerEvent): void => {
    if (event.pointerType === "touch" || !viewport) return;
    const pointed = secondsAt(event);
    const [line, label] = [hover.current!, hoverLabel.current!];
    line.hidden = false;
    // In percent, so the line keeps its time when the area changes its width; the label below is
    // placed in pixels because it has to fit into what is in view.
    line.style.left = `${(pointed / duration) * 100}%`;
    label.hidden = false;
    label.textContent = formatNoteTime(pointed);
    // The label must be shown and have its new text before this: a hidden element measures 0 wide,
    // and the width changes with the text.
    const [at, length] = [pointed * scale, label.offsetWidth];
    // The left edge of what is in view, counted from the area's start, which lies `insetStart`
    // into the content. With an inset of 10, a scroll of 100 and a width of 600, the view runs
    // from 90 to 690.
    const from = viewport.scrollLeft - insetStart;
    const left = hoverLabelLeft({ at, width: length, from, to: from + width, playhead: clock.at() * scale });
    // No place was found for the label, so it alone goes invisible. The line stays, and the ruler
    // is told of no range to cover.
    label.style.visibility = left === undefined ? "hidden" : "";
    if (left === undefined) {
      ruler.current?.cover();
      return;
    }
    label.style.left = `${left}px`;
    // The same pixels as the label's, widened by the margin on both sides, so that the ruler's own
    // labels don't run into it.
    ruler.current?.cover(left - hoverMargin, left + length + hoverMargin);
  };
  // Undoes all three parts of the hover: the line, the label and the covered stretch of the ruler.
  const hideHover = (): void => {
    hover.current!.hidden = true;
    hoverLabel.current!.hidden = true;
    ruler.current?.cover();
  };
  // The slider takes just Home and End here; other keys pass on untouched.
  const onKeyDown = (event: KeyboardEvent): void => {
    if (event.key !== "Home" && event.key !== "End") return;
    // Without this the browser would also scroll on these keys.
    event.preventDefault();
    onSeek(event.key === "Home" ? 0 : duration);
  };
  // The content is `width * zoom` pixels wide, and the area in it `duration * scale`. The area is
  // pulled up by the height of its sticky strip, so the slider lies over the ruler and presses
  // there reach the same listeners as those on the lanes. The plus button carries
  // `data-own-press`, which makes scrubbing ignore it.
  return (
    <section
      aria-label="Timeline"
      data-playing={isPlaying || undefined}
      // Where it is tight, its lanes scroll, and the picture keeps its room.
      className="group/timeline @container flex min-h-24 flex-col border-t border-line-subtle"
    >
      <TimelineHead
        ref={head}
        scope={scope}
        piece={piece}
        player={player}
        sound={sound}
        zoom={zoom}
        onZoom={zoomTo}
        onToggle={onToggle}
      />
      <div
        ref={setViewport}
        className="flex max-h-60 min-h-0 items-start overflow-auto [scrollbar-width:thin]"
      >
        <div
          ref={setLabels}
          className="sticky left-0 z-5 w-9 shrink-0 bg-panel pb-2 text-fg-tertiary @max-[520px]:w-0 @max-[520px]:overflow-hidden"
        >
          <span className="sticky top-0 z-1 block h-6 bg-panel" />
          <LaneIcon name="Picture" icon={VideoIcon} height={pictureHeight} />
          {lanes.map(({ name, icon, height }) => (
            <LaneIcon key={name} name={name} icon={icon} height={height(scale, fitted)} />
          ))}
        </div>
        <div className="shrink-0 pb-2" style={{ width: width * zoom }}>
          <Ruler ref={ruler} viewport={viewport} width={width} scale={scale} duration={duration} />
          <div
            ref={area}
            {...listeners}
            onPointerMove={(event) => {
              // This handler replaces the one spread in above, so the scrubbing has to be called
              // by hand; without it a drag would stop following the pointer.
              listeners.onPointerMove(event);
              showHover(event);
            }}
            onPointerLeave={hideHover}
            style={{ marginLeft: insetStart, width: duration * scale }}
            className={cn("relative -mt-6 touch-pan-y select-none", zoom > 1 && "touch-pan-x")}
          >
            {/* Stays with the ruler, over the lanes that scroll under it. */}
            <div className="sticky top-0 z-4 h-6">
              <div
                ref={slider}
                data-ruler=""
                role="slider"
                aria-label="Time"
                aria-valuemin={0}
                aria-valuemax={Math.round(duration)}
                aria-valuenow={Math.round(seconds)}
                tabIndex={0}
                onKeyDown={onKeyDown}
                className="absolute inset-0 touch-none rounded-sm"
              />
              <span
                ref={hoverLabel}
                hidden
                aria-hidden
                className="pointer-events-none absolute top-0.5 text-xs font-medium tabular-nums [[hidden]]:hidden"
              >
                0:00.0
              </span>
              <Tooltip label="Add something here">
                <button
                  ref={plus}
                  type="button"
                  data-own-press=""
                  aria-label="Add something at the playhead"
                  onClick={onAdd}
                  className="absolute top-0.5 grid size-5 -translate-x-1/2 place-items-center rounded-full bg-accent text-white shadow-ui-on-media group-data-playing/timeline:not-group-hover/timeline:invisible pointer-coarse:reach-3"
                >
                  <AddIcon size={iconSize.xs} />
                </button>
              </Tooltip>
            </div>
            <PictureLane
              scenes={scenes}
              duration={duration}
              scale={scale}
              storyboard={storyboard}
              onSeek={onSeek}
            />
            {lanes.map(({ name, height, content }) => (
              <div key={name} className="relative" style={{ height: height(scale, fitted) }}>
                {content(scale)}
              </div>
            ))}
            <span
              ref={hover}
              hidden
              aria-hidden
              className="pointer-events-none absolute inset-y-0 w-px bg-line-strong [[hidden]]:hidden"
            />
            {children}
            <span
              ref={playhead}
              className="pointer-events-none absolute inset-y-0 z-1 w-0.5 -translate-x-1/2 bg-accent"
            />
          </div>
        </div>
      </div>
    </section>
  );
}

type LaneIconProps = Pick<Lane, "name" | "icon"> & { readonly height: number };

/**
 * Takes the height of the lane it stands for, since the icons are in a column of their own and
 * nothing else keeps them level with the rows.
 */
function LaneIcon({ name, icon: Icon, height }: LaneIconProps) {
  return (
    <Tooltip label={name} side="right">
      <span className="grid place-items-center" style={{ height }}>
        <Icon size={iconSize.sm} />
      </span>
    </Tooltip>
  );
}

/** What marks the playhead: it moves and tells the time without a render for each frame. */
function usePlayheadMarks({ clock }: PiecePlayer, duration: number) {
  const slider = useRef<HTMLDivElement>(null);
  const playhead = useRef<HTMLSpanElement>(null);
  const plus = useRef<HTMLButtonElement>(null);
  // Follows the clock for as long as it and the duration stay the same. The refs are set by the
  // time this runs, so they are read without a check.
  useEffect(() => {
    const place = (seconds: number): void => {
      // A share of the area: second 3 of 12 gives 25%, whatever the zoom.
      const left = `${(seconds / duration) * 100}%`;
      // Each by itself: from a property of the whole area, every sound on it would be styled anew for each frame.
      playhead.current!.style.left = left;
      plus.current!.style.left = left;
      // The finer time for screen readers; the slider's `aria-valuenow` is in whole seconds and
      // changes only with a render.
      slider.current!.setAttribute("aria-valuetext", formatNoteTime(seconds));
    };
    // The markup gives the marks no position, so they are placed once before the clock next moves.
    place(clock.at());
    return clock.follow(place);
  }, [clock, duration]);
  return { slider, playhead, plus };
}

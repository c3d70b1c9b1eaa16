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
  readonly name: string;
  readonly icon: ComponentType<{ readonly size?: number | string }>;
  /** In pixels; `fitted` is the scale at which the whole piece is in view. */
  readonly height: (scale: number, fitted: number) => number;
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

const pictureHeight = 52;
/** Around the time under the pointer, where the labels of the ruler fade. */
const hoverMargin = 4;

/** A piece over time: its scenes, its sounds, and what is noted about them. */
export function Timeline(props: TimelineProps) {
  const { scope, head, piece, player, storyboard, sound, lanes, onToggle, onSeek, onAdd, children } = props;
  const { duration, scenes } = piece;
  const { clock, isPlaying, seconds } = player;
  const [viewport, setViewport] = useState<HTMLDivElement | null>(null);
  const { width, zoom, scale, zoomTo } = useTimelineZoom({ viewport, duration, clock, isPlaying, seconds });
  const fitted = pixelsPerSecond(width, 1, duration);
  const area = useRef<HTMLDivElement>(null);
  const { listeners, secondsAt } = useScrubbing({ lanes: area, duration, isZoomed: zoom > 1, onSeek });
  usePlayheadPlace(area, player, duration);

  const ruler = useRef<RulerHandle>(null);
  const hover = useRef<HTMLSpanElement>(null);
  const hoverLabel = useRef<HTMLSpanElement>(null);
  const showHover = (event: PointerEvent): void => {
    if (event.pointerType === "touch" || !viewport) return;
    const pointed = secondsAt(event);
    const [line, label] = [hover.current!, hoverLabel.current!];
    line.hidden = false;
    line.style.left = `${(pointed / duration) * 100}%`;
    label.textContent = formatNoteTime(pointed);
    const [at, length] = [pointed * scale, label.offsetWidth];
    const from = viewport.scrollLeft - insetStart;
    const left = hoverLabelLeft({ at, width: length, from, to: from + width, playhead: clock.at() * scale });
    label.style.visibility = left === undefined ? "hidden" : "";
    if (left === undefined) {
      ruler.current?.cover();
      return;
    }
    label.style.left = `${left - at}px`;
    ruler.current?.cover(left - hoverMargin, left + length + hoverMargin);
  };
  const hideHover = (): void => {
    hover.current!.hidden = true;
    ruler.current?.cover();
  };
  const onKeyDown = (event: KeyboardEvent): void => {
    if (event.target !== event.currentTarget || (event.key !== "Home" && event.key !== "End")) return;
    event.preventDefault();
    onSeek(event.key === "Home" ? 0 : duration);
  };
  return (
    <section
      aria-label="Timeline"
      data-playing={isPlaying || undefined}
      // Where it is tight, its lanes scroll, and the picture keeps its room.
      className="group/timeline @container flex min-h-32 flex-col border-t border-line-subtle"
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
      <div className="flex max-h-60 min-h-0 overflow-x-hidden overflow-y-auto pb-2">
        <div className="w-9 shrink-0 pt-6 text-fg-tertiary @max-[520px]:hidden">
          <LaneIcon name="Picture" icon={VideoIcon} height={pictureHeight} />
          {lanes.map(({ name, icon, height }) => (
            <LaneIcon key={name} name={name} icon={icon} height={height(scale, fitted)} />
          ))}
        </div>
        <div
          ref={setViewport}
          className="min-w-0 flex-1 overflow-x-auto overflow-y-hidden [scrollbar-width:none]"
        >
          <div style={{ width: width * zoom }}>
            <Ruler ref={ruler} viewport={viewport} width={width} scale={scale} duration={duration} />
            <div
              ref={area}
              role="slider"
              aria-label="Time"
              aria-valuemin={0}
              aria-valuemax={Math.round(duration)}
              aria-valuenow={Math.round(seconds)}
              tabIndex={0}
              onKeyDown={onKeyDown}
              {...listeners}
              onPointerMove={(event) => {
                listeners.onPointerMove(event);
                showHover(event);
              }}
              onPointerLeave={hideHover}
              style={{ marginLeft: insetStart, width: duration * scale }}
              className={cn("relative -mt-6 pt-6 select-none", zoom > 1 ? "touch-pan-x" : "touch-none")}
            >
              <span data-ruler="" className="absolute inset-x-0 top-0 h-6 touch-none" />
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
              >
                <span ref={hoverLabel} className="absolute top-0.5 text-xs font-medium tabular-nums">
                  0:00.0
                </span>
              </span>
              {children}
              <span className="pointer-events-none absolute inset-y-0 left-(--at) z-1 w-0.5 -translate-x-1/2 bg-accent" />
              <Tooltip label="Add something here">
                <button
                  type="button"
                  data-own-press=""
                  aria-label="Add something at the playhead"
                  onClick={onAdd}
                  className="absolute top-0.5 left-(--at) z-1 grid size-5 -translate-x-1/2 place-items-center rounded-full bg-accent text-white shadow-ui-on-media group-data-playing/timeline:not-group-hover/timeline:invisible pointer-coarse:reach-3"
                >
                  <AddIcon size={iconSize.xs} />
                </button>
              </Tooltip>
            </div>
          </div>
        </div>
      </div>
    </section>
  );
}

type LaneIconProps = Pick<Lane, "name" | "icon"> & { readonly height: number };

function LaneIcon({ name, icon: Icon, height }: LaneIconProps) {
  return (
    <Tooltip label={name} side="right">
      <span className="grid place-items-center" style={{ height }}>
        <Icon size={iconSize.sm} />
      </span>
    </Tooltip>
  );
}

/** Moves the line of the playhead and tells its time, without a render for each frame. */
function usePlayheadPlace(
  area: RefObject<HTMLElement | null>,
  { clock }: PiecePlayer,
  duration: number,
): void {
  useEffect(() => {
    const place = (seconds: number): void => {
      area.current!.style.setProperty("--at", `${(seconds / duration) * 100}%`);
      area.current!.setAttribute("aria-valuetext", formatNoteTime(seconds));
    };
    place(clock.at());
    return clock.follow(place);
  }, [area, clock, duration]);
}

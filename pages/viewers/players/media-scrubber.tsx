import { type KeyboardEvent, useEffect, useMemo, useRef } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { formatMediaTime } from "~/pages/ui/format.ts";
import { chapterIndexAt, chapterLabel, chaptersWithin, type MediaChapter } from "./chapters.ts";
import type { FrameSource } from "./hover-frames.ts";
import type { Playhead } from "./media-playhead.ts";
import { useScrubPreview } from "./scrub-preview.tsx";
import { SoundWave } from "./sound-wave.tsx";
import type { SoundPeaks } from "./use-sound-peaks.ts";

export interface MediaScrubberProps {
  readonly playhead: Playhead;
  /** In seconds; 0 while unknown. */
  readonly duration: number;
  readonly chapters?: readonly MediaChapter[] | undefined;
  readonly disabled: boolean;
  readonly onSeek: (seconds: number) => void;
  /** The person holds the track, or has let it go. */
  readonly onScrub: (isScrubbing: boolean) => void;
  readonly onToggle: () => void;
  readonly media: HTMLVideoElement | null;
  readonly frames?: (() => FrameSource | undefined) | undefined;
  /** The width of the frames by their height, if not the video's. */
  readonly aspect?: number | undefined;
  /** Null while it is on its way: until then the track is empty. */
  readonly wave?: SoundPeaks | null | undefined;
}

const noChapters: readonly MediaChapter[] = [];

/** The track of a player: how far it is, what has loaded, and where to go. */
export function MediaScrubber(props: MediaScrubberProps) {
  const { playhead, duration, disabled, onSeek, onScrub, onToggle, media, frames, wave } = props;
  const track = useRef<HTMLDivElement>(null);
  const range = useRef<HTMLInputElement>(null);
  const { chapters: given = noChapters } = props;
  const chapters = useMemo(() => chaptersWithin(given, duration), [given, duration]);
  const parts = useMemo(() => partsOf(chapters, duration), [chapters, duration]);
  const isDisabled = disabled || duration <= 0;
  const hasWave = wave !== undefined;
  const { listeners, preview } = useScrubPreview({
    duration: isDisabled ? 0 : duration,
    chapters,
    frames: hasWave ? undefined : frames,
    aspect: props.aspect ?? videoAspect(media),
  });

  useEffect(() => {
    // With a sound's wave there are no bars to fill.
    const bars = hasWave ? [] : [...track.current!.querySelectorAll<HTMLElement>("[data-part]")];
    const draw = (seconds: number): void => {
      // A piece that is opened again is where it was before its length is known.
      const at = Math.min(seconds, duration);
      track.current!.style.setProperty("--at", `${at / (duration || 1)}`);
      for (const [index, { start, end }] of parts.entries())
        bars[index]?.style.setProperty("--f", `${shareOf(at, start, end)}`);
      const chapter = chapterLabel(chapters, chapterIndexAt(chapters, seconds));
      const text =
        `${formatMediaTime(seconds)} of ${formatMediaTime(duration)}` + (chapter && `, chapter ${chapter}`);
      if (range.current!.ariaValueText !== text) range.current!.ariaValueText = text;
    };
    const drawLoaded = (): void => {
      // Of a motion piece, everything is there.
      const loaded = media ? loadedEnd(media) : duration;
      for (const [index, { start, end }] of parts.entries())
        bars[index]?.style.setProperty("--b", `${shareOf(loaded, start, end)}`);
    };
    draw(playhead.at());
    drawLoaded();
    const stop = playhead.follow(draw);
    media?.addEventListener("progress", drawLoaded);
    media?.addEventListener("seeked", drawLoaded);
    return () => {
      stop();
      media?.removeEventListener("progress", drawLoaded);
      media?.removeEventListener("seeked", drawLoaded);
    };
  }, [playhead, duration, chapters, parts, media, hasWave]);

  /** Keys step from where the player really is. */
  function takeTime(): void {
    range.current!.value = String(playhead.at());
  }
  function onKeyDown(event: KeyboardEvent): void {
    if (event.key !== " ") {
      takeTime();
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    if (!event.repeat) onToggle();
  }

  return (
    <div
      ref={track}
      {...listeners}
      className={cn("group/track relative flex min-w-0 flex-1 items-center", hasWave ? "h-8" : "h-5")}
    >
      {hasWave ? (
        wave && duration > 0 && <SoundWave wave={wave} playhead={playhead} duration={duration} />
      ) : (
        <span className="flex h-1 w-full gap-0.5 transition-[height] group-hover/track:h-1.5">
          {parts.map(({ start, end }) => (
            <span
              key={start}
              data-part=""
              style={{ flexGrow: Math.max((end - start) * 10, 1) }}
              className="relative h-full overflow-hidden rounded-full bg-fill-strong"
            >
              <span className="absolute inset-0 w-[calc(var(--b)*100%)] bg-fill-strong" />
              <span className="absolute inset-0 w-[calc(var(--f)*100%)] bg-fg" />
            </span>
          ))}
        </span>
      )}
      {!hasWave && (
        <span className="absolute left-[calc(var(--at)*100%)] size-3 -translate-x-1/2 rounded-full bg-fg transition-[scale] group-hover/track:scale-115" />
      )}
      <input
        ref={range}
        type="range"
        aria-label="Time"
        min={0}
        max={duration || 1}
        step="any"
        defaultValue={0}
        disabled={isDisabled}
        onFocus={takeTime}
        onKeyDown={onKeyDown}
        onChange={({ currentTarget }) => onSeek(Number(currentTarget.value))}
        onPointerDown={() => onScrub(true)}
        onPointerUp={() => onScrub(false)}
        onPointerCancel={() => onScrub(false)}
        // The thumb has no width: the browser would otherwise offset the times towards the middle.
        className="absolute inset-0 m-0 w-full cursor-pointer appearance-none opacity-0 disabled:cursor-default pointer-coarse:-inset-y-3 pointer-coarse:h-auto [&::-webkit-slider-thumb]:size-px [&::-webkit-slider-thumb]:appearance-none"
      />
      {preview}
    </div>
  );
}

/** The width of a video by its height. */
export function videoAspect(media: HTMLVideoElement | null): number {
  return media?.videoWidth ? media.videoWidth / media.videoHeight : 16 / 9;
}

interface Part {
  readonly start: number;
  readonly end: number;
}

function partsOf(chapters: readonly MediaChapter[], duration: number): readonly Part[] {
  if (chapters.length === 0) return [{ start: 0, end: duration }];
  return chapters.map(({ start }, index) => ({ start, end: chapters[index + 1]?.start ?? duration }));
}

function shareOf(seconds: number, start: number, end: number): number {
  return clamp((seconds - start) / Math.max(end - start, 0.001), 0, 1);
}

/** How far the video has loaded from where it is. */
function loadedEnd({ buffered, currentTime }: HTMLMediaElement): number {
  let end = 0;
  for (let index = 0; index < buffered.length; index += 1)
    if (buffered.start(index) <= currentTime + 0.5) end = Math.max(end, buffered.end(index));
  return end;
}

/*
 * Shows a small box above a track with the time, chapter and frame under the pointer. The caller
 * spreads the listeners on the track and renders the preview inside it, since the box is placed
 * relative to the track's left edge. Pointer moves write to the DOM through refs and cause no
 * render.
 */
import { type PointerEvent, useRef } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { formatMediaTime } from "~/pages/ui/format.ts";
import { chapterIndexAt, chapterLabel, type MediaChapter, quarterSecond } from "./chapters.ts";
import type { FrameSource } from "./hover-frames.ts";

interface ScrubPreviewOptions {
  readonly duration: number;
  readonly chapters: readonly MediaChapter[];
  /** Absent for what has nothing to see. */
  readonly frames: (() => FrameSource | undefined) | undefined;
  /** The video's width by its height. */
  readonly aspect: number;
}

const widest = 160;
const tallest = 120;
/** The very last moment of a video often has no frame. */
const endGuard = 0.05;

/** What lies under the pointer on a track: its time, its chapter and its frame. */
export function useScrubPreview({ duration, chapters, frames, aspect }: ScrubPreviewOptions) {
  const box = useRef<HTMLDivElement>(null);
  const canvas = useRef<HTMLCanvasElement>(null);
  const text = useRef<HTMLSpanElement>(null);
  // The frame fits into 160 by 120 with its aspect kept: 16 / 9 gives 160 by 90, and 9 / 16 gives
  // 67.5 by 120.
  const width = Math.min(widest, tallest * aspect);
  const height = Math.min(tallest, widest / aspect);

  function show({ currentTarget, clientX, pointerType, buttons }: PointerEvent<HTMLElement>): void {
    const preview = box.current;
    // Without a length no time can be told, and a touch counts while it is pressed.
    if (!preview || duration <= 0 || (pointerType === "touch" && buttons === 0)) return;
    const track = currentTarget.getBoundingClientRect();
    const seconds = clamp((clientX - track.left) / track.width, 0, 1) * duration;
    const chapter = chapterLabel(chapters, chapterIndexAt(chapters, seconds));
    text.current!.textContent = [formatMediaTime(seconds), chapter].filter(Boolean).join(" · ");
    // Must come before the measuring below, as a hidden box has a width of 0.
    preview.hidden = false;
    const half = preview.offsetWidth / 2;
    // Keeps the box within the track. On a track of 400 with a box of 168, a pointer at 10 gives a
    // shift of 0 and one at 390 a shift of 232. If the box is wider than the track, the inner
    // maximum keeps the shift at 0.
    const middle = clamp(clientX - track.left, half, Math.max(half, track.width - half));
    preview.style.translate = `${middle - half}px`;
    // In a video of 10 seconds the latest moment asked for is 9.95; a length below the guard gives
    // 0.
    if (canvas.current)
      frames?.()?.hover(Math.max(0, Math.min(quarterSecond(seconds), duration - endGuard)), canvas.current);
  }
  function hide(): void {
    if (box.current) box.current.hidden = true;
  }
  return {
    listeners: {
      onPointerMove: show,
      onPointerDown: show,
      onPointerLeave: hide,
      // A lifted finger ends the preview, while a mouse still hovers after its click and keeps it.
      onPointerUp: ({ pointerType }: PointerEvent) => {
        if (pointerType === "touch") hide();
      },
    },
    preview: (
      <div
        ref={box}
        hidden
        aria-hidden
        className="pointer-events-none absolute bottom-full left-0 z-10 mb-2 grid max-w-full justify-items-center gap-1 rounded-lg bg-tooltip p-1 text-xs font-medium text-white tabular-nums shadow-ui-overlay [[hidden]]:hidden"
      >
        {frames && (
          <canvas
            ref={canvas}
            width={Math.round(width * 2)}
            height={Math.round(height * 2)}
            style={{ width, height }}
            className="rounded-sm"
          />
        )}
        <span ref={text} className="max-w-60 truncate px-1" />
      </div>
    ),
  };
}

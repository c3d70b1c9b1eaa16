/*
 * Draws the time scale of a video, with notes that stand at a single moment. Ticks, notes and the
 * playhead line are placed against the same length, so they agree with one another. Pressing or
 * dragging on it moves the player there.
 */
import { formatMediaTime } from "~/pages/ui/format.ts";
import { annotationStart, type NoteDraft } from "../note-draft.ts";
import { PlayheadLine } from "./playhead-line.tsx";
import { type TimelineNote, TimelineNoteButton } from "./timeline-note.tsx";
import { useLaneDrag } from "./use-lane-drag.ts";
import type { NotedVideo } from "./use-noted-video.ts";
import { timelinePlace, timelineTicks } from "./video-times.ts";

interface TimelineRulerProps {
  readonly player: NotedVideo;
  readonly notes: readonly TimelineNote[];
  readonly onOpen: (note: NoteDraft) => void;
}

/** The times of a video, and the notes on single ones. */
export function TimelineRuler({ player, notes, onOpen }: TimelineRulerProps) {
  // Ticks wait until the player is ready, as does the seeking. With a length of 100 seconds, a
  // tick at 95 or later keeps its line but has no label.
  const { isReady, length, seek } = player;
  // Without onSpan no stretch forms, and every move of the held pointer seeks, however small.
  const { listeners } = useLaneDrag({ length, enabled: isReady, onSeek: seek });
  return (
    <div className="relative h-8 touch-none select-none" {...listeners}>
      {isReady &&
        timelineTicks(length).map((seconds) => (
          <span
            key={seconds}
            style={{ left: timelinePlace(seconds, length) }}
            className="absolute inset-y-0 flex items-end border-s border-line ps-1 text-fg-tertiary tabular-nums"
          >
            {/* The last one would stand beyond the end. */}
            {seconds < length * 0.95 && formatMediaTime(seconds)}
          </span>
        ))}
      {notes.map((one) => (
        <TimelineNoteButton
          key={one.note.id}
          note={one.note}
          n={one.n}
          onOpen={onOpen}
          style={{ left: timelinePlace(annotationStart(one.note), length) }}
          className="top-0 z-3 -translate-x-1/2 rounded-full"
        />
      ))}
      <PlayheadLine player={player} />
    </div>
  );
}

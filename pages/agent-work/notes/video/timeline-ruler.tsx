import { NoteNumberBadge } from "~/pages/files/viewer-support/note-number-badge.tsx";
import { formatMediaTime } from "~/pages/ui/format.ts";
import { annotationStart, type NoteDraft } from "../note-draft.ts";
import { useLaneDrag } from "./use-lane-drag.ts";
import { PlayheadLine } from "./playhead-line.tsx";
import { timelineNoteName, type TimelineNote } from "./timeline-note.ts";
import type { NotedVideo } from "./use-noted-video.ts";
import { timelinePlace, timelineTicks } from "./video-times.ts";

interface TimelineRulerProps {
  readonly player: NotedVideo;
  readonly notes: readonly TimelineNote[];
  readonly onOpen: (note: NoteDraft) => void;
}

/** The times of a video, and the notes on single ones. */
export function TimelineRuler({ player, notes, onOpen }: TimelineRulerProps) {
  const { isReady, length, seek } = player;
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
        <button
          key={one.note.id}
          type="button"
          data-annotation-id={one.note.id}
          aria-label={timelineNoteName(one)}
          onClick={() => onOpen(one.note)}
          style={{ left: timelinePlace(annotationStart(one.note), length) }}
          className="absolute top-0 z-3 -translate-x-1/2 rounded-full"
        >
          <NoteNumberBadge n={one.n} />
        </button>
      ))}
      <PlayheadLine player={player} />
    </div>
  );
}

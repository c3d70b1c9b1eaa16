/*
 * Draws one lane of a video's timeline with the notes on its stretches, and lets a person drag out
 * a new one. useLaneDrag turns the pointer into seconds, with which it seeks in the player and
 * reports a finished stretch to onSpan. Notes, the stretch in progress and the playhead line are
 * placed against the same length, so they line up.
 */
import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import type { NoteDraft, NoteSpan } from "../note-draft.ts";
import { PlayheadLine } from "./playhead-line.tsx";
import { type TimelineNote, TimelineNoteButton } from "./timeline-note.tsx";
import { useLaneDrag } from "./use-lane-drag.ts";
import type { NotedVideo } from "./use-noted-video.ts";
import { timelinePlace } from "./video-times.ts";

interface TimelineLaneProps {
  readonly player: NotedVideo;
  readonly label: string;
  /**
   * Each of them must have a span, which is read without a check to place its box.
   */
  readonly notes: readonly TimelineNote[];
  /**
   * When undefined, the lane still seeks, but no stretch can be marked.
   */
  readonly onSpan: ((span: Omit<NoteSpan, "track">) => void) | undefined;
  readonly onOpen: (note: NoteDraft) => void;
  readonly className: string;
  readonly children: ReactNode;
}

/** One track of a video, on which stretches are noted. */
export function TimelineLane({
  player,
  label,
  notes,
  onSpan,
  onOpen,
  className,
  children,
}: TimelineLaneProps) {
  const { length, isReady, seek } = player;
  const { stretch, listeners } = useLaneDrag({ length, enabled: isReady, onSpan, onSeek: seek });
  // The width is the place of the duration: a note from 3 to 5 seconds starts at the place of 3
  // and is as wide as the place of 2.
  const boxOf = ({ start, end }: Omit<NoteSpan, "track">) => ({
    left: timelinePlace(start, length),
    width: timelinePlace(end - start, length),
  });
  return (
    <div
      role="group"
      aria-label={label}
      className={cn(
        "relative touch-none rounded-lg bg-fill select-none",
        isReady && "cursor-crosshair",
        className,
      )}
      {...listeners}
    >
      <div className="absolute inset-0 overflow-clip rounded-lg">{children}</div>
      {notes.map((one) => (
        <TimelineNoteButton
          key={one.note.id}
          note={one.note}
          n={one.n}
          onOpen={onOpen}
          style={boxOf(one.note.span!)}
          className={cn(
            "inset-y-0 flex min-w-1.5 cursor-pointer items-start overflow-clip rounded-lg border-2 border-accent p-0.5",
            one.isOpen ? "bg-accent/50" : "bg-accent/25",
          )}
        />
      ))}
      {stretch && (
        <span
          style={boxOf(stretch)}
          className="pointer-events-none absolute inset-y-0 rounded-lg border-2 border-dashed border-accent bg-accent/25"
        />
      )}
      <PlayheadLine player={player} />
    </div>
  );
}

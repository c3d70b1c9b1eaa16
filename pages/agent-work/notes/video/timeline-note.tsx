/*
 * Shows one note as a numbered button on the timeline. Its lane or ruler decides on place and look
 * through style and className, while the button adds the absolute position, the label and a click
 * that passes on the whole note.
 */
import type { CSSProperties } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import type { NoteDraft } from "../note-draft.ts";
import { noteKindLabel, notePositionText } from "../note-kind.ts";
import { NoteNumberBadge } from "../note-number-badge.tsx";

export interface TimelineNote {
  readonly note: NoteDraft;
  readonly n: number;
  readonly isOpen: boolean;
}

/**
 * Leaves out isOpen, which the lane expresses through className alone.
 */
interface TimelineNoteButtonProps extends Pick<TimelineNote, "note" | "n"> {
  readonly onOpen: (note: NoteDraft) => void;
  readonly style: CSSProperties;
  readonly className: string;
}

/** A note where it stands on the timeline. */
export function TimelineNoteButton(props: TimelineNoteButtonProps) {
  const { note, n, onOpen, style, className } = props;
  return (
    <button
      type="button"
      data-annotation-id={note.id}
      aria-label={`Note ${n}, ${noteKindLabel(note).label} ${notePositionText(note)}`}
      onClick={() => onOpen(note)}
      style={style}
      className={cn("absolute", className)}
    >
      <NoteNumberBadge n={n} />
    </button>
  );
}

import { batchOf, type DrawableNotes, type MotionNote } from "../data/notes-document.ts";
import { isApplying, isFinished, type NoteProgress, shownStatus } from "./note-progress.ts";

export type ShownNote = MotionNote & {
  /** Counts the current notes from 1; absent for those of earlier rounds. */
  readonly number?: number;
};

export interface ShownNotes {
  /** Of this round, in the order in which they were written. */
  readonly current: readonly ShownNote[];
  readonly earlier: readonly ShownNote[];
  readonly pending: readonly ShownNote[];
  readonly applying: readonly ShownNote[];
  readonly applied: readonly ShownNote[];
}

/** The notes as the person sees them, each with its status on screen. */
export function showNotes({ notes, restores }: DrawableNotes, progress: NoteProgress): ShownNotes {
  const shown = notes
    .map((note) => ({ ...note, status: shownStatus(progress, note) }))
    .filter(({ status }) => status !== "removed");
  const lastBatch = Math.max(0, ...shown.filter(isFinished).map(batchOf));
  const restoredAt = restores.at(-1)?.at ?? "";
  const isEarlier = (note: MotionNote): boolean =>
    isFinished(note) && (batchOf(note) < lastBatch || (note.sent ?? "") < restoredAt);
  const current = shown
    .filter((note) => !isEarlier(note))
    .map((note, index) => ({ ...note, number: index + 1 }));
  return {
    current,
    earlier: shown.filter(isEarlier),
    pending: current.filter(({ status }) => status === "pending"),
    applying: current.filter(isApplying),
    applied: current.filter(isFinished),
  };
}

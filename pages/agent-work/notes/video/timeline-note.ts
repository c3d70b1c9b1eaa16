/*
 * Builds the name of a note on the timeline from its number, kind label and position text.
 */
import type { NoteDraft } from "../note-draft.ts";
import { noteKindLabel, notePositionText } from "../note-kind.ts";

export interface TimelineNote {
  readonly note: NoteDraft;
  readonly n: number;
  readonly isOpen: boolean;
}

export function timelineNoteName({ note, n }: TimelineNote): string {
  return `Note ${n}, ${noteKindLabel(note).label} ${notePositionText(note)}`;
}

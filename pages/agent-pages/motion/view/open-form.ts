import type { OpenForm } from "./piece-view.ts";
import type { Selection } from "./selection.ts";

/** Opens a new form about something. */
export function pointAt(selection: Selection, seconds: number): OpenForm {
  return { kind: "selection", selection, seconds, noteId: newNoteId() };
}

/** Opens a new form for something to be added. */
export function addAt(seconds: number): OpenForm {
  return { kind: "moment", moment: { seconds, mode: "insert", exact: false }, noteId: newNoteId() };
}

export function newNoteId(): string {
  return crypto.randomUUID().slice(0, 8);
}

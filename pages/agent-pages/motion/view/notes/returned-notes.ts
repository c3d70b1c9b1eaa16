import { useSyncExternalStore } from "react";
import type { Pointing } from "../piece-view.ts";

/** The words of a note that couldn't be kept. */
export interface ReturnedNote {
  readonly text: string;
  /** Its form, to be opened again; absent for a note on the whole piece. */
  readonly pointing?: Pointing | undefined;
}

/** By piece. They wait here for their forms, also while the piece is closed. */
const returned = new Map<string, readonly ReturnedNote[]>();
const listeners = new Set<() => void>();
const none: readonly ReturnedNote[] = [];

/** Keeps words until their form can take them back. */
export function giveBackNote(piece: string, note: ReturnedNote): void {
  change(piece, [...(returned.get(piece) ?? none), note]);
}

export function takeReturnedNote(piece: string, note: ReturnedNote): void {
  change(
    piece,
    (returned.get(piece) ?? none).filter((one) => one !== note),
  );
}

export function useReturnedNotes(piece: string): readonly ReturnedNote[] {
  return useSyncExternalStore(listen, () => returned.get(piece) ?? none);
}

function change(piece: string, notes: readonly ReturnedNote[]): void {
  if (notes.length > 0) returned.set(piece, notes);
  else returned.delete(piece);
  for (const listener of listeners) listener();
}

function listen(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

import { useEffect, useEffectEvent, useState } from "react";
import type { DrawableNotes } from "../data/notes-document.ts";
import {
  followNotes,
  type NoteProgress,
  noProgress,
  type PieceState,
  settleAll,
  unsettledNotes,
} from "./note-progress.ts";

const longestWaitMs = 20_000;
const flashMs = 1800;

/** Which notes the agent has in hand here, and which of its changes can be seen. */
export function useNoteProgress({ notes }: DrawableNotes) {
  const [progress, setProgress] = useState(noProgress);
  return { progress, setProgress, isSettling: unsettledNotes(progress, notes).length > 0 };
}

export type TrackedNotes = ReturnType<typeof useNoteProgress>;

/** Keeps the progress in step with the notes and the versions. */
export function useSettling(
  { progress, setProgress }: TrackedNotes,
  document: DrawableNotes,
  piece: PieceState,
): void {
  const next = followNotes(progress, document, piece);
  if (next !== progress) setProgress(next);
  const waiting = unsettledNotes(next, document.notes).map(({ id }) => id);
  // A new version may still bring the picture, so the wait begins anew.
  const wait = waiting.length > 0 ? [piece.last, ...waiting].join() : "";
  const settle = useEffectEvent(() =>
    setProgress((before: NoteProgress) => settleAll(before, document.notes, piece.last)),
  );
  useEffect(() => {
    if (!wait) return undefined;
    const timer = setTimeout(settle, longestWaitMs);
    return () => clearTimeout(timer);
  }, [wait]);
}

/** The ids that have just joined a list, for as long as a flash takes. */
export function useJustAdded(ids: readonly string[]): readonly string[] {
  const [known, setKnown] = useState<readonly string[]>(ids);
  const [fresh, setFresh] = useState<readonly string[]>([]);
  const added = ids.filter((id) => !known.includes(id));
  if (added.length > 0) {
    setKnown([...known, ...added]);
    setFresh([...fresh, ...added]);
  }
  useEffect(() => {
    if (fresh.length === 0) return undefined;
    const timer = setTimeout(() => setFresh([]), flashMs);
    return () => clearTimeout(timer);
  }, [fresh]);
  return fresh;
}

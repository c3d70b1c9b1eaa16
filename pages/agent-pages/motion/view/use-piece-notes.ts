import { useState } from "react";
import type { NoteWish } from "../data/notes-document.ts";
import type { AskedPiece } from "../data/requests.ts";
import type { MotionNotes } from "../data/use-motion-notes.ts";
import { giveBackNote, takeReturnedNote, useReturnedNotes } from "./notes/returned-notes.ts";
import { useApplyNotes } from "./notes/use-apply-notes.ts";
import { useMusicLevel } from "./notes/use-music-level.ts";
import { useNoteWriting } from "./notes/use-note-writing.ts";
import { pointAgain } from "./open-form.ts";
import type { Pointing } from "./piece-view.ts";
import { showNotes } from "./shown-notes.ts";
import { type TrackedNotes, useSettling } from "./use-note-progress.ts";
import type { ReadyPiece } from "./use-piece-frames.ts";
import type { ShownView } from "./use-piece-view.ts";

interface PieceNotesOptions {
  /** Under which the words of this piece's notes wait. */
  readonly viewKey: string;
  readonly asked: AskedPiece;
  readonly file: MotionNotes;
  readonly author: string;
  readonly tracked: TrackedNotes;
  readonly view: ShownView;
  readonly ready: ReadyPiece | undefined;
}

/** The notes on a piece as the person sees them, and all that can be done with them. */
export function usePieceNotes(options: PieceNotesOptions) {
  const { viewKey, asked, file, author, tracked, view, ready } = options;
  const state = {
    last: view.lastTold?.revision ?? "",
    followed: view.followed,
    newest: view.newestRevision,
    // Who looks at an older version knows that its picture lacks the changes.
    ready: view.older ? view.newestRevision : (ready?.revision ?? ""),
  };
  useSettling(tracked, file.document, state);
  const shown = showNotes(file.document, tracked.progress, state);
  const { sign, add, remove, retry } = useNoteWriting(file, author);
  const music = useMusicLevel(file, ready?.design?.music?.level ?? 0, sign);
  const applying = useApplyNotes({
    piece: asked,
    notes: file,
    applying: shown.applying,
    levelsKept: music.kept,
  });
  const returned = useReturnedNotes(viewKey);
  const [openId, open] = useState("");
  return {
    ...shown,
    author,
    music,
    ...applying,
    /** The note that the person last opened. */
    openId,
    open,
    /** `form` is where the note was written, which gets the words back when they can't be kept. */
    add: (wish: NoteWish, form?: Pointing): void =>
      add(wish, () =>
        giveBackNote(viewKey, { text: wish.text, pointing: form && pointAgain(form, wish.text) }),
      ),
    remove,
    retry,
    /** Words that couldn't be kept, and wait for their forms. */
    returned,
    take: (note: (typeof returned)[number]): void => takeReturnedNote(viewKey, note),
  };
}

export type PieceNotes = ReturnType<typeof usePieceNotes>;

import { type RefObject, useEffect, useEffectEvent } from "react";
import type { FormPlace } from "./notes/form-popover.tsx";
import { MomentForm } from "./notes/moment-form.tsx";
import { MusicLevelControl } from "./notes/music-level-control.tsx";
import { draftAt, dropNoteDraft, keepNoteDraft, useNoteDrafts } from "./notes/note-drafts.ts";
import { NoteForm } from "./notes/note-form.tsx";
import { isMusic, subjectOf } from "./selection.ts";
import type { ReadyPiece } from "./use-piece-frames.ts";
import type { PieceNotes, UnwrittenWish } from "./use-piece-notes.ts";
import type { ShownView } from "./use-piece-view.ts";

interface MotionFormsProps {
  readonly view: ShownView;
  readonly notes: PieceNotes;
  readonly ready: ReadyPiece | undefined;
  readonly place: Omit<FormPlace, "anchor"> & { readonly anchor: Element | null };
  /** Notes can be made now. */
  readonly canPoint: boolean;
  /** The box that a note is about, and where the music is played. */
  readonly box: RefObject<Element | null>;
  readonly playing: RefObject<Element | null>;
}

/** The form for whatever is pointed at. */
export function MotionForms(props: MotionFormsProps) {
  const { view, notes, ready, place, canPoint, box, playing } = props;
  const { draftKey } = notes;
  const { pointing, change } = view;
  const { anchor } = place;
  const drafts = useNoteDrafts(draftKey);

  const written = pointing && pointing.kind !== "box" ? draftAt(drafts, pointing) : undefined;

  // Words that couldn't be kept come back whenever no other form is open.
  const returned = drafts.find((draft) => draft.isReturned && draft.pointing);
  const openAgain = useEffectEvent(() => change({ type: "select", pointing: returned?.pointing }));
  const canOpen = canPoint && !pointing && returned !== undefined;
  useEffect(() => {
    if (canOpen) openAgain();
  }, [canOpen]);

  if (!ready || !anchor || !pointing || pointing.kind === "box") return null;
  const { id, text } = written ?? { id: pointing.noteId, text: "" };
  const add = (wish: UnwrittenWish): void => {
    notes.add(wish, { id, text, pointing: { ...pointing, noteId: id } });
    change({ type: "select", pointing: undefined });
  };
  const shared = {
    place: { ...place, anchor },
    text,
    isReturned: written?.isReturned === true,
    onText: (next: string): void => keepNoteDraft(draftKey, { ...written, id, text: next, pointing }),
    onClose(isGivenUp: boolean): void {
      if (isGivenUp) dropNoteDraft(draftKey, id);
      change({ type: "select", pointing: undefined });
    },
  };
  if (pointing.kind === "moment")
    return (
      <MomentForm
        key={pointing.noteId}
        {...shared}
        moment={pointing.moment}
        piece={ready}
        onChange={(moment) => change({ type: "select", pointing: { ...pointing, moment } })}
        onSubmit={(placement) =>
          add({ kind: "moment", t: Math.min(placement.at, ready.duration), add: placement })
        }
      />
    );
  const { selection, seconds } = pointing;
  return (
    <NoteForm
      key={pointing.noteId}
      {...shared}
      selection={selection}
      seconds={seconds}
      keeps={selection.kind === "region" ? box : isMusic(selection) ? playing : undefined}
      onSubmit={() => add({ ...subjectOf(selection), t: seconds })}
    >
      {isMusic(selection) && (
        <MusicLevelControl
          level={notes.music.shown}
          voiced={ready.design?.voice !== undefined}
          onMove={notes.music.move}
          onKeep={(level) => notes.music.keep(level, seconds)}
        />
      )}
    </NoteForm>
  );
}

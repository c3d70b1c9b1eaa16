import { type RefObject, useEffect, useEffectEvent } from "react";
import type { FormPlace } from "./notes/form-popover.tsx";
import { MomentForm } from "./notes/moment-form.tsx";
import { MusicLevelControl } from "./notes/music-level-control.tsx";
import { NoteForm } from "./notes/note-form.tsx";
import type { Pointing } from "./piece-view.ts";
import { isMusic, subjectOf } from "./selection.ts";
import type { ReadyPiece } from "./use-piece-frames.ts";
import type { PieceNotes } from "./use-piece-notes.ts";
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

/** The number of a form, by which it is known however its subject is moved. */
function formOf(pointing: Pointing): number | undefined {
  return pointing.kind === "box" ? undefined : pointing.form.id;
}

/** The form for whatever is pointed at. */
export function MotionForms(props: MotionFormsProps) {
  const { view, notes, ready, place, canPoint, box, playing } = props;
  const { pointing, change } = view;
  const { anchor } = place;
  const returned = notes.returned.find(
    (note) => pointing && note.pointing && formOf(note.pointing) === formOf(pointing),
  );
  const close = (): void => {
    if (returned) notes.take(returned);
    change({ type: "select", pointing: undefined });
  };

  // Words that couldn't be kept come back once no other form is open.
  const waiting = notes.returned.find((note) => note.pointing)?.pointing;
  const open = useEffectEvent(() => change({ type: "select", pointing: waiting }));
  const canOpen = canPoint && !pointing && waiting !== undefined;
  useEffect(() => {
    if (canOpen) open();
  }, [canOpen]);

  if (!ready || !anchor || !pointing || pointing.kind === "box") return null;
  const shared = {
    place: { ...place, anchor },
    text: pointing.form.text,
    isReturned: returned !== undefined,
    onClose: close,
  };
  if (pointing.kind === "moment")
    return (
      <MomentForm
        key={pointing.form.id}
        {...shared}
        moment={pointing.moment}
        piece={ready}
        onChange={(moment) => change({ type: "select", pointing: { ...pointing, moment } })}
        onSubmit={(text, add) => {
          notes.add({ kind: "moment", text, t: Math.min(add.at, ready.duration), add }, pointing);
          close();
        }}
      />
    );
  const { selection, seconds } = pointing;
  return (
    <NoteForm
      key={pointing.form.id}
      {...shared}
      selection={selection}
      seconds={seconds}
      keeps={selection.kind === "region" ? box : isMusic(selection) ? playing : undefined}
      onSubmit={(text) => {
        notes.add({ ...subjectOf(selection), t: seconds, text }, pointing);
        close();
      }}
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

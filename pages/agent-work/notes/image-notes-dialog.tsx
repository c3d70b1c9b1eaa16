/*
 * Shows an image under a surface that takes pins and boxes. One editing state from useNotes serves
 * both sides: the surface adds and opens notes through it, and NotesDialog gets it whole. The
 * picture stays invisible behind a spinner or a notice until it has loaded and its shape is known.
 */
import { useState } from "react";
import { useSteadyAddress } from "~/pages/repositories/use-steady-address.ts";
import { Spinner } from "~/pages/ui/button.tsx";
import { CannotShowNotice } from "~/pages/viewers/cannot-show-notice.tsx";
import { FittedBox } from "./fitted-box.tsx";
import { MarkSurface } from "./mark-surface.tsx";
import { numberedNoteAreas } from "./note-area.ts";
import { notesPerFileLimit } from "./note-draft.ts";
import { NotesDialog, type NotesDialogInputs } from "./notes-dialog.tsx";
import { NotesHint } from "./notes-hint.tsx";
import { useNotes } from "./use-notes.ts";

export function ImageNotesDialog(inputs: NotesDialogInputs) {
  const { src: url, renew, name, annotations, onDone } = inputs;
  const { src, isLost, isBroken, onError } = useSteadyAddress({ item: url ?? "", url, renew });
  const editing = useNotes(annotations, onDone);
  const { notes, add, open } = editing;
  // Width divided by height, known from the load event on: 1600 by 900 gives about 1.78. Until
  // then the box is laid out with 1 and the image is rendered unseen, since without it no load
  // event would come.
  const [ratio, setRatio] = useState<number>();
  // The ratio stays once it is set, so a picture that is lost or broken later is hidden by the
  // other two conditions.
  const isHidden = ratio === undefined || isLost || isBroken;
  // At the limit the surface takes no new marks, but those already there can still be opened. The
  // hint spells out the number 20, so it has to change together with the limit.
  const isFull = notes.length >= notesPerFileLimit;
  return (
    <NotesDialog
      inputs={inputs}
      editing={editing}
      notes={notes}
      empty="Click the picture to pin a spot, or drag to box an area, then say what should change there. A note can carry an image too."
      hint={
        <NotesHint>
          {!isHidden &&
            (isFull
              ? "An image takes up to 20 notes"
              : notes.length === 0 && "Click to pin a note, or drag to box an area")}
        </NotesHint>
      }
    >
      {isHidden && (
        <div className="absolute inset-0 grid place-items-center">
          {isBroken ? <CannotShowNotice /> : <Spinner size="lg" label={`Opening ${name}`} />}
        </div>
      )}
      <div className="size-full p-6">
        <FittedBox ratio={ratio ?? 1} hidden={isHidden}>
          <img
            src={src}
            alt={name}
            draggable={false}
            onError={onError}
            onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
              setRatio(naturalWidth / naturalHeight)
            }
            className="size-full select-none"
          />
          <MarkSurface
            surface="the picture"
            marks={numberedNoteAreas(notes).map(({ note: { id }, area, n }) => ({ id, area, n }))}
            next={notes.length + 1}
            enabled={!isFull}
            onMark={(area) => add({ area })}
            onOpen={open}
          />
        </FittedBox>
      </div>
    </NotesDialog>
  );
}

/*
 * Edits a single note: its words, its image and, while it has no words, the position of its mark.
 * The note itself lives with the parent: each change goes out through a callback and comes back in
 * as annotation. Enter and the save button both end in onSave, and both need a note with content.
 */
import { type KeyboardEvent, type ReactNode, useId, useRef, useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { Textarea } from "~/pages/ui/textarea.tsx";
import { movedArea, type NoteArea, placeText } from "./note-area.ts";
import { hasContent, type NoteDraft, noteTextLimit } from "./note-draft.ts";
import { noteImageDropHandlers, NoteImagePicker, type NotesPlace } from "./note-image.tsx";

interface NoteEditorProps extends NotesPlace {
  readonly annotation: NoteDraft;
  /** It has just been added. */
  readonly fresh: boolean;
  readonly heading?: ReactNode;
  readonly onText: (text: string) => void;
  /** Without it, the note takes no image. */
  readonly onImage: ((image: NoteDraft["image"]) => void) | undefined;
  /** Takes the note elsewhere on its picture, page or frame. */
  readonly onMove: (area: NoteArea) => void;
  readonly onRemove: () => void;
  readonly onSave: () => void;
}

/** In fractions of what is noted. */
const stepSize = 0.02;
/**
 * Looked up by the name of the pressed key, so other keys find nothing. One press moves the mark
 * by 2%, for example from 0.5 to 0.52; y grows downwards, so up is negative.
 */
const steps: Readonly<Record<string, { readonly x: number; readonly y: number }>> = {
  ArrowLeft: { x: -stepSize, y: 0 },
  ArrowRight: { x: stepSize, y: 0 },
  ArrowUp: { x: 0, y: -stepSize },
  ArrowDown: { x: 0, y: stepSize },
};

export function NoteEditor(props: NoteEditorProps) {
  const { annotation, fresh, heading, onText, onImage, onMove, onRemove, onSave } = props;
  const { workspaceId, repositoryId } = props;
  const field = useRef<HTMLTextAreaElement>(null);
  // An image is enough without words; spaces alone aren't.
  const canSave = hasContent(annotation);
  const hint = useId();
  const { area } = annotation;
  // The untrimmed text decides, so even a single space gives the arrow keys back to the caret.
  const isMovable = area !== undefined && annotation.text === "";
  // Keeps the place from being read out before the mark has been moved for the first time.
  const [isMoved, setMoved] = useState(false);
  const onKeyDown = (event: KeyboardEvent) => {
    const step = steps[event.key];
    if (step && isMovable) {
      event.preventDefault();
      setMoved(true);
      // The area stops at the edge: a box 0.4 wide gets no further right than x = 0.6.
      onMove(movedArea(area, step));
      return;
    }
    // Shift and Enter make a new line, and Enter during input method composition confirms the
    // composed characters, so neither may save.
    if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
    // Comes before the check, so Enter in an empty note doesn't leave a line break behind.
    event.preventDefault();
    if (canSave) onSave();
  };
  // The drop handlers sit on the outer element, so an image can be dropped anywhere on the editor
  // and not just on the text field.
  return (
    <div className="grid gap-2" {...noteImageDropHandlers(repositoryId, onImage)}>
      {heading && <div className="grid justify-items-start gap-2 px-1">{heading}</div>}
      <Textarea
        ref={field}
        nested
        aria-label="Note"
        aria-describedby={isMovable ? hint : undefined}
        placeholder="What should change here?"
        maxLength={noteTextLimit}
        // At once, for whoever goes on typing.
        // oxlint-disable-next-line jsx-a11y/no-autofocus
        autoFocus
        onFocus={({ currentTarget }) => currentTarget.setSelectionRange(noteTextLimit, noteTextLimit)}
        value={annotation.text}
        onChange={({ currentTarget }) => onText(currentTarget.value)}
        onKeyDown={onKeyDown}
        className="max-h-48"
      />
      <span id={hint} hidden>
        The arrow keys move the mark until you type.
      </span>
      <output className="sr-only">{isMoved && area && placeText(area)}</output>
      <div className="flex items-center gap-1">
        {onImage && (
          <NoteImagePicker
            image={annotation.image}
            onImage={(image) => {
              onImage(image);
              // The button that was pressed has gone.
              field.current?.focus();
            }}
            workspaceId={workspaceId}
            repositoryId={repositoryId}
          />
        )}
        <span className="flex-1" />
        <Button variant="ghost" size="sm" onClick={onRemove}>
          {fresh ? "Cancel" : "Delete"}
        </Button>
        <Button size="sm" disabled={!canSave} onClick={onSave}>
          {fresh ? "Add note" : "Save"}
        </Button>
      </div>
    </div>
  );
}

import {
  type ComponentProps,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useRef,
} from "react";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { Dialog } from "~/pages/ui/dialog.tsx";
import { DrawnApart } from "~/pages/ui/drawn-apart.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { CannotShowNotice } from "~/pages/viewers/cannot-show-notice.tsx";
import { stopShortcutKey } from "~/pages/viewers/stop-shortcut-key.ts";
import { hasContent, type NoteDraft } from "./note-draft.ts";
import { NoteEditingBar } from "./note-editing-bar.tsx";
import type { NotesPlace } from "./note-image.tsx";
import { noteMarkSelector } from "./note-marks.tsx";
import { NotePopover } from "./note-popover.tsx";
import { NoteListItem, NotesPanel } from "./notes-panel.tsx";
import type { NotesEditing } from "./use-notes.ts";

/** What the dialog of every kind of file is given. */
export interface NotesDialogInputs extends NotesPlace {
  readonly name: string;
  /** With its leading slash. */
  readonly path: string;
  /** The file, or what the service made of it to be shown; nothing while it is asked for. */
  readonly src: string | undefined;
  /** Asks for a new address of the file. What the service made of it gets its own by itself. */
  readonly renew?: (() => Promise<string>) | undefined;
  /** Of what `src` leads to, in bytes. */
  readonly size: number;
  /** Why there is nothing to show. */
  readonly error: string | undefined;
  /** Asks for it again, where that can help. */
  readonly retry?: (() => void) | undefined;
  readonly annotations: readonly NoteDraft[];
  /** How many pages, slides and frames the notes on the message's other files are on. */
  readonly otherFrames: number;
  /** Hears of the notes while they are written, so that nothing that ends the page takes them along. */
  readonly onWrite: (notes: readonly NoteDraft[]) => void;
  readonly onDone: (notes: readonly NoteDraft[]) => void;
  readonly shown: boolean;
  /** The dialog has gone from the screen. */
  readonly onClosed: () => void;
  readonly finalFocus: ComponentProps<typeof Dialog>["finalFocus"];
}

interface NotesDialogProps {
  readonly inputs: NotesDialogInputs;
  readonly editing: NotesEditing;
  /** The notes as they are numbered. */
  readonly notes: readonly NoteDraft[];
  /** Says how notes are made while there are none. */
  readonly empty: string;
  /** Where a note points, for its row. */
  readonly renderDetail?: (note: NoteDraft) => ReactNode;
  readonly takesImage?: (note: NoteDraft) => boolean;
  /** Brings a note's mark into view before the note opens. */
  readonly onReveal?: (note: NoteDraft) => void | Promise<void>;
  readonly side?: ComponentProps<typeof NotePopover>["side"];
  /** Says over the text of a note what it is about. */
  readonly renderHeading?: (note: NoteDraft) => ReactNode;
  /** Receives what holds the file and the list. */
  readonly content?: RefObject<HTMLDivElement | null>;
  /** Takes the keys while no note is open, in place of that. */
  readonly focus?: RefObject<HTMLElement | null>;
  /** Floats over the file. */
  readonly hint?: ReactNode;
  /** The file, with the marks of its notes. */
  readonly children: ReactNode;
}

/** A file with its notes beside it. Whichever way it is closed, the notes are handed back. */
export function NotesDialog(props: NotesDialogProps) {
  const {
    inputs,
    editing,
    notes,
    empty,
    renderDetail,
    onReveal,
    side,
    renderHeading,
    focus,
    hint,
    children,
  } = props;
  const { name, src, error, retry, shown, onClosed, finalFocus, workspaceId, repositoryId } = inputs;
  const { takesImage = () => true } = props;
  const { opened, open, remove, change } = editing;
  const write = useEffectEvent((written: readonly NoteDraft[]) => {
    if (written !== inputs.annotations) inputs.onWrite(written.filter(hasContent));
  });
  useEffect(() => write(editing.notes), [editing.notes]);
  const ownContent = useRef<HTMLDivElement>(null);
  const { content = ownContent } = props;
  const markOf = (id: string) => content.current?.querySelector(noteMarkSelector(id)) ?? null;
  const rowOf = (id: string) => content.current?.querySelector(`[data-note-row="${id}"]`) ?? null;
  const keys = focus ?? content;
  const isWriting = opened !== undefined;
  useEffect(() => {
    if (isWriting || !keys.current) return;
    // In a document, the element that scrolls, so that the arrow keys work.
    const scroller = keys.current.querySelector<HTMLElement>("[role=document]");
    // Not left to the popover, which gives the focus back only after it has faded.
    (scroller ?? keys.current).focus({ preventScroll: true });
  }, [isWriting, keys]);
  const area = opened?.area;
  const showMark = useEffectEvent(() => {
    if (opened) markOf(opened.id)?.scrollIntoView({ block: "nearest", inline: "nearest" });
  });
  useEffect(() => {
    // By keyboard, a note may begin or go beyond the edge of what is seen.
    if (area) showMark();
  }, [area]);
  const kept = notes.filter(hasContent).length;
  const openFromList = async (note: NoteDraft) => {
    await onReveal?.(note);
    markOf(note.id)?.scrollIntoView({ block: "center", inline: "nearest" });
    open(note.id);
  };
  return (
    <Dialog
      size="viewer"
      title={`Notes on ${name}`}
      open={shown}
      onOpenChange={(next) => {
        if (!next) editing.done();
      }}
      onOpenChangeComplete={(isOpen) => {
        if (!isOpen) onClosed();
      }}
      initialFocus={content}
      finalFocus={finalFocus}
    >
      <NoteEditingBar name={name} editing={editing} />
      <output className="sr-only">{!isWriting && kept > 0 && `${countOf(kept, "note")} kept`}</output>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- dialogs keep arrow keys from the page */}
      <div
        ref={content}
        role="group"
        aria-label={name}
        tabIndex={-1}
        onKeyDown={stopShortcutKey}
        className="flex min-h-0 flex-1 outline-none drawer:flex-col"
      >
        <div className="relative min-h-0 min-w-0 flex-1 bg-stage">
          {src ? (
            <DrawnApart item={src} instead={<CannotShowNotice />}>
              {children}
            </DrawnApart>
          ) : (
            <div className="grid h-full place-content-center justify-items-center gap-4 p-6 text-center text-sm text-fg-secondary">
              {error ?? <Spinner size="lg" label={`Opening ${name}`} />}
              {error !== undefined && retry && (
                <Button variant="secondary" size="sm" onClick={retry}>
                  Try again
                </Button>
              )}
            </div>
          )}
          {src && hint}
          {/* A press on the file ends the writing, and makes no new note. */}
          {isWriting && <div aria-hidden className="absolute inset-0 z-10" />}
        </div>
        <NotesPanel
          empty={empty}
          rows={notes.map((note, index) => (
            <NoteListItem
              key={note.id}
              n={index + 1}
              annotation={note}
              detail={renderDetail?.(note)}
              active={note.id === opened?.id}
              onOpen={() => void openFromList(note)}
              onDelete={() => remove(note.id)}
              onImage={takesImage(note) ? (image) => change(note.id, { image }) : undefined}
              workspaceId={workspaceId}
              repositoryId={repositoryId}
            />
          ))}
        />
        <NotePopover
          editing={editing}
          n={notes.findIndex(({ id }) => id === opened?.id) + 1}
          anchor={(id) => markOf(id) ?? rowOf(id)}
          side={side}
          renderHeading={renderHeading}
          takesImage={!opened || takesImage(opened)}
          workspaceId={workspaceId}
          repositoryId={repositoryId}
        />
      </div>
    </Dialog>
  );
}

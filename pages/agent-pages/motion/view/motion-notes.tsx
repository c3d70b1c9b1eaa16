import { useEffect, useRef } from "react";
import { useUserId } from "~/pages/base/people.ts";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import { NotesList } from "./notes/notes-list.tsx";
import { NotesDrawer, NotesPanel } from "./notes/notes-panel.tsx";
import { PieceNoteForm } from "./piece-note-form.tsx";
import type { ShownNote } from "./shown-notes.ts";
import type { PieceNotes } from "./use-piece-notes.ts";
import type { PiecePlayer } from "./use-piece-player.ts";

interface MotionNotesProps {
  readonly notes: PieceNotes;
  readonly player: PiecePlayer;
  readonly onOpenNote: (note: ShownNote) => void;
  /** The agent waits for the person's word. */
  readonly needsPerson: boolean;
  readonly isRestoring: boolean;
  readonly onApply: () => void;
  readonly isNarrow: boolean;
  /** The drawer of a small window. */
  readonly isOpen: boolean;
  readonly onOpen: (isOpen: boolean) => void;
}

/** The notes on a piece, and the way to send them. */
export function MotionNotes(props: MotionNotesProps) {
  const { notes, player, onOpenNote, needsPerson, isRestoring, onApply, isNarrow, isOpen, onOpen } = props;
  const { current, pending, apply, sendAgain, isUnanswered, author } = notes;
  const ownId = useUserId();
  const isOwn = ({ userId, by }: ShownNote): boolean => (userId ? userId === ownId : by === author);
  const wasNeeding = useRef(false);
  useEffect(() => {
    if (needsPerson && !wasNeeding.current) onOpen(true);
    wasNeeding.current = needsPerson;
  }, [needsPerson, onOpen]);
  const list = (
    <NotesList
      notes={notes}
      opened={notes.opened}
      needsPerson={needsPerson}
      isNarrow={isNarrow}
      actions={{ isOwn, open: onOpenNote, remove: notes.remove, retry: notes.retry }}
      onSendAgain={isUnanswered || sendAgain.isPending ? () => sendAgain.mutate() : undefined}
      isSending={sendAgain.isPending}
    />
  );
  const applyButton = (label: string) => (
    <Tooltip label="Apply" shortcut="motion.apply">
      <Button
        size={isNarrow ? "sm" : "md"}
        pending={apply.isPending}
        disabled={isRestoring}
        onClick={onApply}
      >
        {label}
      </Button>
    </Tooltip>
  );
  const foot = (
    <>
      <PieceNoteForm notes={notes} secondsAt={player.clock.at} />
      {pending.length > 0 &&
        applyButton(
          notes.applying.length > 0
            ? `Apply ${pending.length} next`
            : `Apply ${countOf(pending.length, "note")}`,
        )}
    </>
  );
  if (!isNarrow) return <NotesPanel count={current.length} list={list} foot={foot} />;
  const action =
    notes.applying.length > 0 ? <Spinner /> : pending.length > 0 && applyButton(`Apply ${pending.length}`);
  return (
    <NotesDrawer
      isOpen={isOpen}
      onOpen={onOpen}
      summary={summaryOf(notes, needsPerson)}
      action={!needsPerson && action}
      list={list}
      foot={foot}
    />
  );
}

function summaryOf({ applying, pending, current }: PieceNotes, needsPerson: boolean): string {
  if (needsPerson) return " · Needs you";
  if (applying.length > 0) return ` · Applying ${applying.length}`;
  if (pending.length > 0) return ` · ${pending.length} not applied`;
  return current.length > 0 ? ` · ${current.length}` : "";
}

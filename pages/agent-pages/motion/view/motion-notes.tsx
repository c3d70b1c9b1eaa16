import { Button, Spinner } from "~/pages/ui/button.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import { NotesDrawer, NotesPanel } from "./notes/notes-panel.tsx";
import { NotesList } from "./notes/notes-list.tsx";
import { NoteTextForm } from "./notes/note-text-form.tsx";
import type { MotionPiece } from "./use-motion-piece.ts";

interface MotionNotesProps {
  readonly piece: MotionPiece;
  readonly isNarrow: boolean;
}

/** The notes on a piece, and the way to send them. */
export function MotionNotes({ piece, isNarrow }: MotionNotesProps) {
  const { shownNotes, applying, restore, sessions, author, player } = piece;
  const { current, pending } = shownNotes;
  const { apply, sendAgain, isUnanswered } = applying;
  const list = (
    <NotesList
      notes={shownNotes}
      openId={piece.openNoteId}
      needsPerson={sessions.needsPerson}
      isNarrow={isNarrow}
      actions={{ author, open: piece.openNote, remove: piece.removeNote, retry: piece.retryNote }}
      onSendAgain={isUnanswered || sendAgain.isPending ? () => sendAgain.mutate() : undefined}
      isSending={sendAgain.isPending}
    />
  );
  const applyButton = (label: string) => (
    <Tooltip label="Apply" shortcut="motion.apply">
      <Button
        size={isNarrow ? "sm" : "md"}
        pending={apply.isPending}
        disabled={restore.isPending}
        onClick={piece.apply}
      >
        {label}
      </Button>
    </Tooltip>
  );
  const foot = (
    <>
      <NoteTextForm
        label="Note on the whole piece"
        placeholder="A note on the whole piece"
        rows={1}
        onSubmit={(text) => piece.addNote({ kind: "piece", text, t: player.clock.at() })}
      />
      {pending.length > 0 &&
        applyButton(
          shownNotes.applying.length > 0
            ? `Apply ${pending.length} next`
            : `Apply ${countOf(pending.length, "note")}`,
        )}
    </>
  );
  if (!isNarrow) return <NotesPanel count={current.length} list={list} foot={foot} />;
  const action =
    shownNotes.applying.length > 0 ? (
      <Spinner />
    ) : (
      pending.length > 0 && applyButton(`Apply ${pending.length}`)
    );
  return (
    <NotesDrawer
      isOpen={piece.isDrawerOpen}
      onOpen={piece.setDrawerOpen}
      summary={summaryOf(piece)}
      action={!sessions.needsPerson && action}
      list={list}
      foot={foot}
    />
  );
}

function summaryOf({ sessions, shownNotes }: MotionPiece): string {
  const { applying, pending, current } = shownNotes;
  if (sessions.needsPerson) return " · Needs you";
  if (applying.length > 0) return ` · Applying ${applying.length}`;
  if (pending.length > 0) return ` · ${pending.length} not applied`;
  return current.length > 0 ? ` · ${current.length}` : "";
}

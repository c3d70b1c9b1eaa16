import { type ReactNode, useState } from "react";
import { errorMessageOr } from "~/pages/api/errors.ts";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { ChevronRightIcon, iconSize } from "~/pages/ui/icons.tsx";
import type { NotesFile } from "../../data/use-motion-notes.ts";
import type { ShownNote, ShownNotes } from "../shown-notes.ts";
import { type NoteActions, NoteRow, type OpenedNote } from "./note-row.tsx";

interface NotesListProps {
  readonly notes: ShownNotes & Pick<NotesFile, "isLoaded" | "failure">;
  readonly opened: OpenedNote | undefined;
  readonly actions: NoteActions;
  /** The agent waits for the person's word. */
  readonly needsPerson: boolean;
  readonly isNarrow: boolean;
  /** Absent while the agent may still take the notes up. */
  readonly onSendAgain: (() => void) | undefined;
  readonly isSending: boolean;
}

/** The notes in the order in which things happen to them. */
export function NotesList(props: NotesListProps) {
  const { notes, opened, actions, needsPerson, isNarrow, onSendAgain, isSending } = props;
  const { current, earlier, applying, pending, applied } = notes;
  const [showsEarlier, setShowsEarlier] = useState(false);
  const rows = (list: readonly ShownNote[]) => (
    <ul className="grid gap-0.5">
      {list.map((note) => (
        <NoteRow
          key={note.id}
          note={note}
          opened={note.id === opened?.id ? opened : undefined}
          actions={actions}
        />
      ))}
    </ul>
  );
  if (notes.failure) return <NotesFailure {...notes.failure} />;
  if (!notes.isLoaded) return null;
  if (current.length + earlier.length === 0)
    return (
      <p className="p-2 text-sm text-fg-secondary">
        {`${isNarrow ? "Tap" : "Point at"} anything to leave a note, or ${isNarrow ? "" : "at "}an empty spot to pin one. Type below for the whole piece.`}
      </p>
    );
  return (
    <div className="grid gap-3">
      {applying.length > 0 && (
        <section>
          <GroupHead>
            {!needsPerson && <Spinner size="sm" />}
            {needsPerson ? "Waiting to apply" : "Zumo is applying"}
            <span className="font-normal text-fg-tertiary">{countOf(applying.length, "note")}</span>
            {onSendAgain && (
              <Button variant="link" pending={isSending} className="ms-auto" onClick={onSendAgain}>
                Send again
              </Button>
            )}
          </GroupHead>
          {rows(applying)}
        </section>
      )}
      {pending.length > 0 && (
        <section>
          {applying.length > 0 ? (
            <GroupHead>Next</GroupHead>
          ) : (
            applied.length > 0 && <GroupHead>Not applied</GroupHead>
          )}
          {rows(pending)}
        </section>
      )}
      {applied.length > 0 && (
        <section>
          <GroupHead>Applied</GroupHead>
          {rows(applied)}
        </section>
      )}
      {earlier.length > 0 && (
        <section>
          <Button
            variant="dim"
            size="xs"
            aria-expanded={showsEarlier}
            onClick={() => setShowsEarlier(!showsEarlier)}
          >
            <ChevronRightIcon
              size={iconSize.xs}
              className={cn("transition-transform", showsEarlier && "rotate-90")}
            />
            Earlier
          </Button>
          {showsEarlier && rows(earlier)}
        </section>
      )}
    </div>
  );
}

/** Nobody should think that their notes are gone. */
function NotesFailure({ error, retry, retrying }: NonNullable<NotesFile["failure"]>) {
  return (
    <ErrorNotice retry={retry} retrying={retrying} className="p-2">
      {errorMessageOr(error, "The notes couldn’t be read.")}
    </ErrorNotice>
  );
}

function GroupHead({ children }: { readonly children: ReactNode }) {
  return <h4 className="flex items-center gap-1.5 px-2 py-1 text-xs font-medium">{children}</h4>;
}

import { type ReactNode, useId } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { DeleteIcon } from "~/pages/ui/icons.tsx";
import { NoteContent } from "./note-content.tsx";
import type { NoteDraft } from "./note-draft.ts";
import { noteImageDropHandlers, type NotesPlace } from "./note-image.tsx";

interface NotesPanelProps {
  /** Says how notes are made while there are none. */
  readonly empty: string;
  /** One for each note, in their order. */
  readonly rows: readonly ReactNode[];
}

/** All notes on a file, beside it. */
export function NotesPanel({ empty, rows }: NotesPanelProps) {
  const heading = useId();
  return (
    <aside
      aria-labelledby={heading}
      className="flex min-h-0 shrink-0 flex-col overflow-y-auto border-line-subtle p-2 drawer:h-1/3 drawer:border-t wide:w-72 wide:border-s"
    >
      <h3 id={heading} className="px-2 pt-2 pb-1 text-row-title">
        Notes
      </h3>
      {rows.length > 0 ? (
        <ol className="grid gap-0.5">{rows}</ol>
      ) : (
        <p className="px-2 text-sm text-fg-secondary">{empty}</p>
      )}
    </aside>
  );
}

interface NoteListItemProps extends NotesPlace {
  readonly n: number;
  readonly annotation: NoteDraft;
  readonly detail: ReactNode;
  readonly active: boolean;
  readonly onOpen: () => void;
  readonly onDelete: () => void;
  /** Without it, the note takes no image. */
  readonly onImage: ((image: NoteDraft["image"]) => void) | undefined;
}

export function NoteListItem(props: NoteListItemProps) {
  const { n, annotation, detail, active, onOpen, onDelete, onImage, ...place } = props;
  const { id, text, image } = annotation;
  return (
    <li
      data-note-row={id}
      className={cn(
        "group/note film relative flex items-start gap-1 rounded-lg pe-1 over:film-state-hover",
        active && "film-state-selected",
      )}
      {...noteImageDropHandlers(place.repositoryId, onImage)}
    >
      <button
        type="button"
        aria-label={`Edit note ${n}`}
        onClick={onOpen}
        className="flex min-w-0 flex-1 items-start gap-2.5 rounded-lg p-2 text-start"
      >
        <NoteContent n={n} detail={detail} text={text} image={image} {...place} />
      </button>
      <IconButton
        label={`Delete note ${n}`}
        size="xs"
        onClick={onDelete}
        className="mt-1.5 transition-opacity pointer-fine:opacity-0 pointer-fine:group-focus-within/note:opacity-100 pointer-fine:group-hover/note:opacity-100"
      >
        <DeleteIcon />
      </IconButton>
    </li>
  );
}

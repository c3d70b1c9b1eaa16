/*
 * Shows where a note points, in a small form for lists and as a heading for a note being written.
 * In lists a passage comes first and shows its quote, then cells show their position alone, and
 * other notes get position, icon and label.
 */
import { Chip } from "~/pages/ui/chip.tsx";
import type { NotePlace } from "./note-draft.ts";
import { noteKindLabel, notePositionText, type PageUnit } from "./note-kind.ts";

interface AnnotationDetailProps {
  readonly annotation: NotePlace;
  readonly unit?: PageUnit;
  /** The words that the note is about are gone. */
  readonly lost?: boolean;
}

/** Where a note points, in the lists of notes. */
export function AnnotationDetail({ annotation, unit = "page", lost = false }: AnnotationDetailProps) {
  const { passage, cells, page } = annotation;
  // Being lost outranks the page: a lost note on page 3 says "Not found in this version",
  // otherwise "Page 3". With neither, the quote stands without a chip.
  if (passage)
    return (
      <span className="grid justify-items-start gap-1.5">
        {(lost || page) && <Chip variant="tag">{lost ? "Not found in this version" : `Page ${page}`}</Chip>}
        <span className="line-clamp-2 border-s-2 border-line-strong ps-2 text-xs text-fg-secondary wrap-anywhere">
          {passage.quote}
        </span>
      </span>
    );
  const position = <Chip variant="tag">{notePositionText(annotation, unit)}</Chip>;
  // From here on the note has neither a passage nor cells.
  if (cells) return position;
  const { icon: Icon, label } = noteKindLabel(annotation, unit);
  return (
    <span className="flex min-w-0 flex-wrap items-center gap-x-2 gap-y-1 text-meta">
      {position}
      <span className="flex min-w-0 items-center gap-1">
        <Icon size={12} />
        {label}
      </span>
    </span>
  );
}

/** The head of a note that is being written. */
export function NoteKindHeading({ annotation }: { readonly annotation: NotePlace }) {
  // No unit is passed, unlike in the list above.
  const { icon: Icon, title, about } = noteKindLabel(annotation);
  return (
    <span className="flex items-center gap-2.5">
      <span className="grid size-8 shrink-0 place-items-center rounded-lg bg-fill text-fg-secondary">
        <Icon size={16} />
      </span>
      <span className="min-w-0">
        <span className="block text-row-title tabular-nums">{title}</span>
        <span className="block text-meta">{about}</span>
      </span>
    </span>
  );
}

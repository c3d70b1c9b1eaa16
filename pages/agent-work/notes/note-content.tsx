/*
 * Lays out one note for a list: its number, where it points, its words and a thumbnail of its
 * image.
 */
import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { drawnText } from "~/pages/ui/drawn-text.ts";
import { NoteImageThumb, type NotesPlace } from "./note-image.tsx";
import type { NoteImage } from "./note-images.ts";
import { NoteNumberBadge } from "./note-number-badge.tsx";

/**
 * The fields of NotesPlace aren't read here; they go on to the thumbnail as the rest of the props.
 */
interface NoteContentProps extends NotesPlace {
  readonly n: number;
  /** Where the note points. */
  readonly detail: ReactNode;
  readonly text: string;
  readonly image: NoteImage | undefined;
}

/** All that a note says, wherever notes are listed. */
export function NoteContent({ n, detail, text, image, ...place }: NoteContentProps) {
  // Trimmed before the check, so a note of mere spaces counts as empty and gets the paler
  // substitute text, which depends on whether there is an image.
  const words = text.trim();
  return (
    <>
      <NoteNumberBadge n={n} />
      <span className="grid min-w-0 flex-1 justify-items-start gap-1.5">
        {detail}
        <span className={cn("text-sm wrap-anywhere whitespace-pre-wrap", !words && "text-fg-tertiary")}>
          {drawnText(words) || (image ? "An image to work from" : "New note")}
        </span>
        {image && <NoteImageThumb image={image} {...place} />}
      </span>
    </>
  );
}

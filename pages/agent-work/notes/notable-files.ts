import { RenditionProblem } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { mimeTypeFromName } from "~/pages/base/file-types.ts";
import { madeFilmPattern } from "~/pages/base/media-kinds.ts";
import { officeDocKind } from "~/pages/repositories/document-kinds.ts";
import type { Thumbnail } from "~/pages/repositories/thumbnails.ts";
import { isPlainImageType } from "./note-images.ts";

/** How a file is shown to somebody who leaves notes on it. */
type NotesKind = "pdf" | "deck" | "document" | "markdown" | "sheet" | "video" | "image";

export const notesSupportedKindsText =
  "Notes work on PNG, JPEG and WebP images, MP4, MOV and WebM videos, PDFs, PowerPoint and Keynote decks, Word, Pages and Markdown documents, and Excel, Numbers, CSV and TSV spreadsheets";

/** Nothing for a file that takes no notes. */
export function notesKindOf(name: string): NotesKind | undefined {
  const type = mimeTypeFromName(name);
  if (isPlainImageType(type)) return "image";
  if (type === "application/pdf") return "pdf";
  if (/\.(?:md|markdown)$/i.test(name)) return "markdown";
  if (madeFilmPattern.test(name)) return "video";
  return officeDocKind(name);
}

/** Why an office document takes no notes, or none yet; nothing once its pages can be shown. */
export function notesUnavailableReason(name: string, rendition: Thumbnail | undefined): string | undefined {
  if (rendition?.renditionUrl) return undefined;
  if (!rendition || rendition.pending) return `${name} is being prepared for notes`;
  switch (rendition.problem) {
    case RenditionProblem.LOCKED:
      return `${name} needs a password, so it can't take notes`;
    case RenditionProblem.TOO_LARGE:
      return `${name} is too large to take notes`;
    default:
      return `${name} can't be shown here, so it can't take notes`;
  }
}

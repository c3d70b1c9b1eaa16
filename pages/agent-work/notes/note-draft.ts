import type { AnnotationTrack } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { QuoteAnchor } from "~/pages/viewers/find/quote-anchor.ts";
import type { NoteArea } from "./note-area.ts";
import type { NoteImage } from "./note-images.ts";

/** Where a note points. The kind of the file decides which of these are there. */
export interface NotePlace {
  /** Counted from 1: of a document's pages or of a deck's slides. */
  readonly page?: number | undefined;
  readonly area?: NoteArea | undefined;
  /** A time in a video, in seconds. */
  readonly at?: number | undefined;
  readonly span?: NoteSpan | undefined;
  readonly passage?: QuoteAnchor | undefined;
  readonly cells?: { readonly sheet: string; readonly range: string } | undefined;
}

export interface NoteSpan {
  readonly track: AnnotationTrack;
  /** In seconds. */
  readonly start: number;
  readonly end: number;
}

/** A note that a person leaves on an attached file, until the message goes out. */
export interface NoteDraft extends NotePlace {
  readonly id: string;
  readonly text: string;
  readonly image?: NoteImage | undefined;
}

export const notesPerFileLimit = 20;
/** The agent looks at each of them as a picture. */
const notedFramesLimit = 10;
export const noteTextLimit = 2000;

/** Whether a note says anything. */
export function hasContent({ text, image }: Pick<NoteDraft, "text" | "image">): boolean {
  return text.trim() !== "" || image !== undefined;
}

/** By what notes are put in order. */
export function annotationStart({ span, at, page }: NotePlace): number {
  return span?.start ?? at ?? page ?? 0;
}

export function inOrder<Note extends NotePlace>(notes: readonly Note[]): readonly Note[] {
  return notes.toSorted((one, other) => annotationStart(one) - annotationStart(other));
}

/** How many pages, slides and frames the agent has to look at for the notes of a file. */
export function countNotedFrames(notes: readonly NotePlace[]): number {
  const frames = notes.flatMap(({ area, page, at }) => {
    if (!area) return [];
    return [page && `page ${page}`, at !== undefined && `ms ${Math.round(at * 1000)}`].filter(Boolean);
  });
  return new Set(frames).size;
}

export function hasFramesLeft(notes: readonly NotePlace[], otherFrames: number): boolean {
  return countNotedFrames(notes) + otherFrames < notedFramesLimit;
}

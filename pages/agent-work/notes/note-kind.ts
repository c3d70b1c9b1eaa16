import type { ComponentType } from "react";
import { AnnotationTrack } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { formatNoteTime } from "~/pages/ui/format.ts";
import { AreaIcon, AudioIcon, PinIcon, TimerIcon, VideoIcon } from "~/pages/ui/icons.tsx";
import type { NotePlace } from "./note-draft.ts";

/** What a document's pages are called. */
export type PageUnit = "page" | "slide";

interface NoteKind {
  readonly label: string;
  readonly icon: ComponentType<{ readonly size?: number }>;
  readonly title: string;
  readonly about: string;
}

/** What a note is about, in words. */
export function noteKindLabel(note: NotePlace, unit: PageUnit = "page"): NoteKind {
  const { page, area, span, at = 0 } = note;
  const isBox = (area?.width ?? 0) > 0;
  const part = isBox
    ? { label: "Area of the", icon: AreaIcon, about: "An area of this" }
    : { label: "Spot on the", icon: PinIcon, about: "A spot on this" };
  if (page)
    return {
      label: `${part.label} ${unit}`,
      icon: part.icon,
      title: notePositionText(note, unit),
      about: `${part.about} ${unit}`,
    };
  if (span) {
    const isSound = span.track === AnnotationTrack.AUDIO;
    const label = isSound ? "Audio" : "Video";
    return {
      label,
      icon: isSound ? AudioIcon : VideoIcon,
      title: `${label} from ${formatNoteTime(span.start)} to ${formatNoteTime(span.end)}`,
      about: isSound ? "The sound in this span" : "The picture in this span",
    };
  }
  if (area)
    return {
      label: `${part.label} frame`,
      icon: part.icon,
      title: `This frame, at ${formatNoteTime(at)}`,
      about: isBox ? "An area of this frame only" : "A spot on this frame",
    };
  return {
    label: "Moment",
    icon: TimerIcon,
    title: `The moment at ${formatNoteTime(at)}`,
    about: "The video around this moment",
  };
}

/** "Page 2", "0:05.0–0:07.5", "Costs!B2:C3". */
export function notePositionText({ cells, page, span, at = 0 }: NotePlace, unit: PageUnit = "page"): string {
  if (cells) return cells.sheet ? `${cells.sheet}!${cells.range}` : cells.range;
  if (page) return `${unit === "slide" ? "Slide" : "Page"} ${page}`;
  return span ? `${formatNoteTime(span.start)}–${formatNoteTime(span.end)}` : formatNoteTime(at);
}

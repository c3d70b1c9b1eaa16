import { formatNoteTime } from "~/pages/ui/format.ts";
import type { NotePlace } from "../note-draft.ts";

const sameFrameSeconds = 0.002;
const momentSeconds = 1.5;
const tickSteps = [0.5, 1, 2, 5, 10, 15, 30, 60, 120, 300, 600];
const mostTicks = 8;

export function floorToMillisecond(seconds: number): number {
  return Math.floor(seconds * 1000) / 1000;
}

/** "0:05.37": the frames of a tenth of a second are told apart. */
export function frameTimeText(seconds: number): string {
  return `${formatNoteTime(seconds)}${Math.floor(seconds * 100 + 0.001) % 10}`;
}

/** A note on a spot or a box of one frame. */
export function isFrameNote({ area, at }: NotePlace): boolean {
  return area !== undefined && at !== undefined;
}

export function isOnFrame(note: NotePlace, frameAt: number | undefined): boolean {
  return isFrameNote(note) && frameAt !== undefined && Math.abs((note.at ?? 0) - frameAt) < sameFrameSeconds;
}

/** Whether a note is about what plays right now. Notes on a frame are seen on it instead. */
export function isAbout({ span, area, at }: NotePlace, seconds: number): boolean {
  if (span) return span.start <= seconds && seconds < span.end;
  return !area && at !== undefined && at <= seconds && seconds < at + momentSeconds;
}

/** The times that stand on the ruler of a video of this length. */
export function timelineTicks(length: number): readonly number[] {
  const step = tickSteps.find((one) => length / one <= mostTicks) ?? tickSteps.at(-1)!;
  return Array.from({ length: Math.floor(length / step) + 1 }, (_, index) => index * step);
}

/** Where a time stands on the timeline. */
export function timelinePlace(seconds: number, length: number): string {
  return `${(seconds / (length || 1)) * 100}%`;
}

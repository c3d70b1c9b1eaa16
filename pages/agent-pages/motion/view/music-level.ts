import {
  drawableNotes,
  type MotionNote,
  type MotionNotesDocument,
  type NoteWish,
  patchNotes,
  withNote,
} from "../data/notes-document.ts";
import { isApplying } from "./note-progress.ts";

const music = { id: "music", kind: "music", name: "Music" } as const;

/** How loud the music is to be, in dB against how it was made. */
interface MusicLevels {
  /** What the agent has, or was last asked for. */
  readonly inForce: number;
  /** What the person wants next. */
  readonly asked: number;
}

export function musicLevels(notes: readonly MotionNote[], current: number): MusicLevels {
  const inForce = levelOf(notes.findLast((note) => isApplying(note) && isLevel(note))) ?? current;
  return { inForce, asked: levelOf(notes.find(isPendingLevel)) ?? inForce };
}

/** What the person wishes when they choose a level. */
export function levelWish(level: number, seconds: number): NoteWish {
  return { kind: "sound", sound: { ...music, level }, text: wordsFor(level), t: seconds };
}

/** Asks for a level in one note, whatever the person tried before. `current` is what the piece has. */
export function askForLevel(
  document: MotionNotesDocument,
  note: MotionNote,
  current: number,
): MotionNotesDocument {
  const { notes } = drawableNotes(document);
  const isInForce = levelOf(note) === musicLevels(notes, current).inForce;
  const pending = notes.find(isPendingLevel);
  if (!pending) return isInForce ? document : withNote(document, note);
  return patchNotes(document, (one) => {
    if (one["id"] !== pending.id) return one;
    if (isInForce) return { ...one, status: "removed" };
    return { ...one, sound: { ...soundOf(pending), ...soundOf(note) }, text: note.text };
  });
}

/** "+4 dB", "−6 dB", "As made". */
export function levelText(level: number): string {
  return level === 0 ? "As made" : `${level > 0 ? "+" : "−"}${Math.abs(level)} dB`;
}

function wordsFor(level: number): string {
  if (level === 0) return "Music back to the level it was made at";
  return `Music ${Math.abs(level)} dB ${level < 0 ? "quieter" : "louder"} than it was made`;
}

function isPendingLevel(note: MotionNote): boolean {
  return note.status === "pending" && isLevel(note);
}

function isLevel(note: MotionNote): boolean {
  return levelOf(note) !== undefined;
}

function levelOf(note: MotionNote | undefined): number | undefined {
  const { id, level } = soundOf(note);
  return id === music.id && Number.isFinite(level) ? level : undefined;
}

function soundOf(note: MotionNote | undefined): { readonly id?: string; readonly level?: number } {
  return note?.kind === "sound" ? note.sound : {};
}

import type { MotionNote, DrawableNotes } from "../data/notes-document.ts";

type Revisions = Readonly<Record<string, string>>;

/**
 * What this view has seen of the notes that the agent works on. A change counts as done once the picture that carries
 * it is on screen, not when the agent says so.
 */
export interface NoteProgress {
  /** The notes seen queued or under way. */
  readonly watched: readonly string[];
  /** The last version as the note was seen to be finished. */
  readonly finishedAt: Revisions;
  /** The revision that carries the note's change. */
  readonly settled: Revisions;
}

/** What the piece's versions are at the moment. */
export interface PieceState {
  /** The revision of the last version that was presented or restored. */
  readonly last: string;
  /** The unpresented state of the page on show; empty for none. */
  readonly followed: string;
  readonly newest: string;
  /** The revision on screen. */
  readonly ready: string;
}

export const noProgress: NoteProgress = { watched: [], finishedAt: {}, settled: {} };

/** Takes in what the notes and the versions tell now. Gives the same progress when that is nothing new. */
export function followNotes(
  progress: NoteProgress,
  { notes }: Pick<DrawableNotes, "notes">,
  { last, followed }: PieceState,
): NoteProgress {
  const newlyWatched = notes
    .filter((note) => isApplying(note) && !progress.watched.includes(note.id))
    .map(({ id }) => id);
  const watched = newlyWatched.length > 0 ? [...progress.watched, ...newlyWatched] : progress.watched;
  // Sent again, a note begins anew.
  const again = notes.filter((note) => !isFinished(note) && note.id in progress.finishedAt);
  const finishedAt = { ...without(progress.finishedAt, again) };
  const settled = { ...without(progress.settled, again) };
  let isChanged = newlyWatched.length > 0 || again.length > 0;
  for (const { id, status } of unsettledNotes({ watched, finishedAt, settled }, notes)) {
    if (!(id in finishedAt)) {
      finishedAt[id] = last;
      isChanged = true;
    }
    const revision = status === "failed" ? last : followed || (last === finishedAt[id] ? "" : last);
    if (!revision) continue;
    settled[id] = revision;
    isChanged = true;
  }
  return isChanged ? { watched, finishedAt, settled } : progress;
}

/** Finished notes whose picture hasn't come. */
export function unsettledNotes(
  { watched, settled }: NoteProgress,
  notes: readonly MotionNote[],
): readonly MotionNote[] {
  return notes.filter((note) => isFinished(note) && watched.includes(note.id) && !(note.id in settled));
}

/** Waits no longer for pictures: the last version has to do. */
export function settleAll(progress: NoteProgress, notes: readonly MotionNote[], last: string): NoteProgress {
  const late = Object.fromEntries(unsettledNotes(progress, notes).map(({ id }) => [id, last]));
  return { ...progress, settled: { ...progress.settled, ...late } };
}

/** How a note stands for somebody who looks at the picture. */
export function shownStatus(
  { watched, settled }: NoteProgress,
  note: MotionNote,
  { newest, ready }: PieceState,
): MotionNote["status"] {
  if (!isFinished(note) || !watched.includes(note.id)) return note.status;
  const revision = settled[note.id];
  const isSeen = revision !== undefined && (ready === revision || ready === newest);
  return isSeen ? note.status : "working";
}

export function isApplying({ status }: Pick<MotionNote, "status">): boolean {
  return status === "queued" || status === "working";
}

export function isFinished({ status }: Pick<MotionNote, "status">): boolean {
  return status === "done" || status === "failed";
}

function without(revisions: Revisions, notes: readonly MotionNote[]): Revisions {
  if (notes.length === 0) return revisions;
  const ids = new Set(notes.map(({ id }) => id));
  return Object.fromEntries(Object.entries(revisions).filter(([id]) => !ids.has(id)));
}

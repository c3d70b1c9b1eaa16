import type { MotionNote, DrawableNotes } from "../data/notes-document.ts";

/**
 * What this view has seen of the notes that the agent works on. A change counts as done once the picture that carries
 * it is on screen, not when the agent says so.
 */
export interface NoteProgress {
  /** By note whose change hasn't been seen, how it was last taken up. */
  readonly watched: Readonly<Record<string, TakenUp>>;
  /** By note, the revision that carries its change. */
  readonly settled: Readonly<Record<string, string>>;
}

interface TakenUp {
  readonly status: MotionNote["status"];
  /** The last version at that moment, which lacks the change. */
  readonly before: string;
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

export const noProgress: NoteProgress = { watched: {}, settled: {} };

/** Takes in what the notes and the versions tell now. Gives the same progress when that is nothing new. */
export function followNotes(
  progress: NoteProgress,
  { notes }: Pick<DrawableNotes, "notes">,
  { last, followed, newest, ready }: PieceState,
): NoteProgress {
  const watched = { ...progress.watched };
  const settled = { ...progress.settled };
  let isChanged = false;
  for (const { id, status } of notes) {
    const isAgain = id in settled && !isFinished({ status });
    if (isAgain) delete settled[id];
    const isTakenUp = isApplying({ status }) && (isAgain || watched[id]?.status !== status);
    if (isTakenUp) watched[id] = { status, before: last };
    isChanged ||= isAgain || isTakenUp;
  }
  for (const { id, status } of unsettledNotes({ watched, settled }, notes)) {
    const revision = status === "failed" ? last : followed || (last === watched[id]!.before ? "" : last);
    if (!revision) continue;
    settled[id] = revision;
    isChanged = true;
  }
  // What has been seen stays so, whatever version comes next.
  for (const [id, revision] of Object.entries(settled)) {
    if (ready !== revision && ready !== newest) continue;
    delete settled[id];
    delete watched[id];
    isChanged = true;
  }
  return isChanged ? { watched, settled } : progress;
}

/** Finished notes whose picture hasn't come. */
export function unsettledNotes(
  { watched, settled }: NoteProgress,
  notes: readonly MotionNote[],
): readonly MotionNote[] {
  return notes.filter((note) => isFinished(note) && note.id in watched && !(note.id in settled));
}

/** Waits no longer for pictures: the last version has to do. */
export function settleAll(progress: NoteProgress, notes: readonly MotionNote[], last: string): NoteProgress {
  const late = Object.fromEntries(unsettledNotes(progress, notes).map(({ id }) => [id, last]));
  return { ...progress, settled: { ...progress.settled, ...late } };
}

/** How a note stands for somebody who looks at the picture. */
export function shownStatus({ watched }: NoteProgress, note: MotionNote): MotionNote["status"] {
  return isFinished(note) && note.id in watched ? "working" : note.status;
}

export function isApplying({ status }: Pick<MotionNote, "status">): boolean {
  return status === "queued" || status === "working";
}

export function isFinished({ status }: Pick<MotionNote, "status">): boolean {
  return status === "done" || status === "failed";
}

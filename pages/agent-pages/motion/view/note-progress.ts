import type { MotionNote, DrawableNotes } from "../data/notes-document.ts";

/**
 * What this view has seen of the notes that the agent works on. A change counts as done once the picture that carries
 * it is on screen, not when the agent says so.
 */
export interface NoteProgress {
  /** By note whose change hasn't been seen, how it was last taken up. */
  readonly watched: ReadonlyMap<string, TakenUp>;
  /** By note, the revision that carries its change. */
  readonly settled: ReadonlyMap<string, string>;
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

export const noProgress: NoteProgress = { watched: new Map(), settled: new Map() };

/** Takes in what the notes and the versions tell now. Gives the same progress when that is nothing new. */
export function followNotes(
  progress: NoteProgress,
  { notes }: Pick<DrawableNotes, "notes">,
  { last, followed, newest, ready }: PieceState,
): NoteProgress {
  const watched = new Map(progress.watched);
  const settled = new Map(progress.settled);
  let isChanged = false;
  for (const { id, status } of notes) {
    const isAgain = settled.has(id) && !isFinished({ status });
    if (isAgain) settled.delete(id);
    const isTakenUp = isApplying({ status }) && (isAgain || watched.get(id)?.status !== status);
    if (isTakenUp) watched.set(id, { status, before: last });
    isChanged ||= isAgain || isTakenUp;
  }
  for (const { id, status } of unsettledNotes({ watched, settled }, notes)) {
    const revision = status === "failed" ? last : followed || (last === watched.get(id)!.before ? "" : last);
    if (!revision) continue;
    settled.set(id, revision);
    isChanged = true;
  }
  // What has been seen stays so, whatever version comes next.
  for (const [id, revision] of settled) {
    if (ready !== revision && ready !== newest) continue;
    settled.delete(id);
    watched.delete(id);
    isChanged = true;
  }
  return isChanged ? { watched, settled } : progress;
}

/** Finished notes whose picture hasn't come. */
export function unsettledNotes(
  { watched, settled }: NoteProgress,
  notes: readonly MotionNote[],
): readonly MotionNote[] {
  return notes.filter((note) => isFinished(note) && watched.has(note.id) && !settled.has(note.id));
}

/** Waits no longer for pictures: the last version has to do. */
export function settleAll(progress: NoteProgress, notes: readonly MotionNote[], last: string): NoteProgress {
  const late = unsettledNotes(progress, notes).map(({ id }) => [id, last] as const);
  return { ...progress, settled: new Map([...progress.settled, ...late]) };
}

/** How a note stands for somebody who looks at the picture. */
export function shownStatus({ watched }: NoteProgress, note: MotionNote): MotionNote["status"] {
  return isFinished(note) && watched.has(note.id) ? "working" : note.status;
}

export function isApplying({ status }: Pick<MotionNote, "status">): boolean {
  return status === "queued" || status === "working";
}

export function isFinished({ status }: Pick<MotionNote, "status">): boolean {
  return status === "done" || status === "failed";
}

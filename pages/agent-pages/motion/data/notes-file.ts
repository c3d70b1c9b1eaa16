import { queryOptions } from "@tanstack/react-query";
import { isAlreadyExists, WordedError } from "~/pages/api/errors.ts";
import { wait } from "~/pages/api/wait.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { ConflictingWriteError, StaleWriteError } from "~/pages/repositories/edits.ts";
import { readsFiles } from "~/pages/repositories/files-read.ts";
import { listNodeHistory } from "~/pages/repositories/history.ts";
import { findNode, resolveNode } from "~/pages/repositories/nodes.ts";
import { fetchBytes, openReadAtRevision } from "~/pages/repositories/open-read.ts";
import { parentPath } from "~/pages/repositories/path-names.ts";
import { editableBytes, readTextFile, type TextRead } from "~/pages/repositories/text-file.ts";
import {
  emptyMotionNotes,
  type MotionNotesDocument,
  parseMotionNotesText,
  parseNotesToChange,
} from "./notes-document.ts";

export type NotesChange = (document: MotionNotesDocument) => MotionNotesDocument;

const pendingRetries = 4;
const pendingWaitMs = 1000;
const writeAttempts = 4;
const writeLimitMs = 30_000;
const pollMs = 1500;

const stillSaving = "The notes are still saving. Try again in a moment.";

/** The notes to be looked at. While the newest save is still on its way, the one before it tells the most. */
export async function readMotionNotes(
  source: RepositorySource,
  path: string,
  signal?: AbortSignal,
): Promise<MotionNotesDocument> {
  const read = await readSaved(source, path, signal);
  if (!read) return emptyMotionNotes;
  return read.pending ? readStoredNotes(source, path, signal) : parseMotionNotesText(read.text);
}

/** Waits a moment for a save that is still on its way. */
async function readSaved(
  source: RepositorySource,
  path: string,
  signal?: AbortSignal,
): Promise<TextRead | null> {
  for (let retries = 0; ; retries++) {
    const read = await readTextFile(source, path, signal);
    if (!read?.pending || retries === pendingRetries) return read;
    await wait(pendingWaitMs, signal);
  }
}

async function readStoredNotes(
  source: RepositorySource,
  path: string,
  signal: AbortSignal | undefined,
): Promise<MotionNotesDocument> {
  const { revisions, revisionNodeIds } = await listNodeHistory(source, path, "", signal);
  for (const [index, { revisionId }] of revisions.entries())
    try {
      const nodeId = revisionNodeIds[index]!;
      const { downloadUrl } = await openReadAtRevision(source.repository, revisionId, nodeId, signal);
      return parseMotionNotesText(await (await fetchBytes(downloadUrl, path, signal)).text());
    } catch {
      signal?.throwIfAborted();
    }
  throw new WordedError(stillSaving);
}

/**
 * Changes the notes as they are in the files now. The agent writes them too, so `change` may run again on what it
 * wrote in between. When it gives back what it got, nothing is written.
 */
export async function writeMotionNotes(
  source: RepositorySource,
  path: string,
  change: NotesChange,
): Promise<MotionNotesDocument> {
  const { writeTextFile } = await import("~/pages/repositories/write-text-file.ts");
  let isConflicting = false;
  for (let attempt = 1; ; attempt++) {
    const read = await readSaved(source, path);
    // An older save would be written over the newest one.
    if (read?.pending) throw new WordedError(stillSaving);
    // A piece that somebody has moved or deleted doesn't come back as a folder with nothing but notes.
    if (!read && !(await findNode(source, parentPath(path))))
      throw new WordedError("This piece is no longer here.");
    const known = parseNotesToChange(read?.text ?? "");
    const wanted = change(known);
    const changed = wanted === known ? known : withinRoom(wanted);
    const options = { signal: AbortSignal.timeout(writeLimitMs), nodeId: read?.nodeId };
    try {
      if (changed !== known)
        await writeTextFile(source, path, textOf(changed), read?.admissionId ?? "", options);
    } catch (error) {
      const isLate =
        error instanceof StaleWriteError || error instanceof ConflictingWriteError || isAlreadyExists(error);
      if (!isLate || attempt === writeAttempts) throw error;
      isConflicting ||= error instanceof ConflictingWriteError;
      continue;
    }
    if (isConflicting) await settleConflicts(source, path);
    return changed;
  }
}

/** A longer file couldn't be read again. What is over and done with is kept only as long as there is room. */
function withinRoom(document: MotionNotesDocument): MotionNotesDocument {
  if (new TextEncoder().encode(textOf(document)).length <= editableBytes) return document;
  const oldest = ["removed", "done"]
    .map((over) => document.notes.findIndex(({ status }) => status === over))
    .find((index) => index >= 0);
  if (oldest === undefined)
    throw new WordedError("This piece has no room for more notes. Remove some, then try again.");
  return withinRoom({ ...document, notes: document.notes.toSpliced(oldest, 1) });
}

function textOf(document: MotionNotesDocument): string {
  return `${JSON.stringify(document, null, 2)}\n`;
}

/** What was kept aside is in the file by now, or comes into it next, so nobody has to choose. */
export async function settleConflicts(source: RepositorySource, path: string): Promise<void> {
  const { nodeId } = await resolveNode(source, path);
  const { listConflicts, resolveConflict } = await import("~/pages/repositories/conflicts.ts");
  for (const conflict of await listConflicts(source, nodeId))
    await resolveConflict(source, { conflict, keep: 0, folder: parentPath(path) });
}

/** The notes, read again and again while the agent has something to do about them. */
export function motionNotesQuery(
  source: RepositorySource | undefined,
  path: string,
  queryKey: readonly unknown[],
) {
  return queryOptions({
    queryKey,
    enabled: source !== undefined,
    queryFn: ({ signal }): Promise<MotionNotesDocument> | MotionNotesDocument =>
      source ? readMotionNotes(source, path, signal) : emptyMotionNotes,
    meta: readsFiles(source?.repository.repoId, path, "content"),
    refetchInterval: ({ state }) => (state.data && isAgentAsked(state.data) ? pollMs : false),
  });
}

function isAgentAsked({ notes, renders }: MotionNotesDocument): boolean {
  return (
    notes.some(({ status }) => status === "queued" || status === "working") ||
    renders.some(({ state }) => state === "queued")
  );
}

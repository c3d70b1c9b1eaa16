import { queryOptions } from "@tanstack/react-query";
import type { RepositorySource } from "~/pages/files/client/branches.ts";
import { listConflicts, resolveConflict } from "~/pages/files/client/conflicts.ts";
import { ConflictingWriteError, StaleWriteError } from "~/pages/files/client/edits.ts";
import { listNodeHistory } from "~/pages/files/client/history.ts";
import { fetchBytes, openReadAtRevision } from "~/pages/files/client/open-read.ts";
import { resolveNode } from "~/pages/files/client/nodes.ts";
import { parentPath } from "~/pages/files/client/path-names.ts";
import { readTextFile } from "~/pages/files/client/text-file.ts";
import { wait } from "~/pages/api/wait.ts";
import { writeTextFile } from "~/pages/files/client/write-text-file.ts";
import { emptyMotionNotes, type MotionNotesDocument, parseMotionNotes } from "./notes-document.ts";

interface NotesRead {
  readonly document: MotionNotesDocument;
  /** Of the content that was read; empty while there is no file. */
  readonly admissionId: string;
}

export type NotesChange = (document: MotionNotesDocument) => MotionNotesDocument;

const pendingRetries = 4;
const pendingWaitMs = 1000;
const writeAttempts = 4;
const writeLimitMs = 30_000;
const pollMs = 1500;

export async function readMotionNotes(
  source: RepositorySource,
  path: string,
  signal?: AbortSignal,
): Promise<NotesRead> {
  for (let retries = 0; ; retries++) {
    const read = await readTextFile(source, path, signal);
    if (!read) return { document: emptyMotionNotes, admissionId: "" };
    const { text, admissionId, pending } = read;
    if (!pending) return { document: parseMotionNotes(text), admissionId };
    if (retries === pendingRetries)
      return { document: await readStoredNotes(source, path, signal), admissionId };
    await wait(pendingWaitMs, signal);
  }
}

/** While the newest save is still on its way, the one before it tells the most. */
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
      return parseMotionNotes(await (await fetchBytes(downloadUrl, path, signal)).text());
    } catch {
      signal?.throwIfAborted();
    }
  throw new Error("The notes are still saving. Try again in a moment.");
}

/**
 * Changes the notes as they are in the files now. The agent writes them too, so `change` may run again on what it
 * wrote in between.
 */
export async function writeMotionNotes(
  source: RepositorySource,
  path: string,
  change: NotesChange,
): Promise<MotionNotesDocument> {
  let isConflicting = false;
  for (let attempt = 1; ; attempt++) {
    const { document, admissionId } = await readMotionNotes(source, path);
    const changed = change(document);
    const text = `${JSON.stringify(changed, null, 2)}\n`;
    try {
      await writeTextFile(source, path, text, admissionId, AbortSignal.timeout(writeLimitMs));
    } catch (error) {
      const isLate = error instanceof StaleWriteError || error instanceof ConflictingWriteError;
      if (!isLate || attempt === writeAttempts) throw error;
      isConflicting ||= error instanceof ConflictingWriteError;
      continue;
    }
    if (isConflicting) await settleConflicts(source, path);
    return changed;
  }
}

/** What was kept aside is in the file by now, so nobody has to choose. */
async function settleConflicts(source: RepositorySource, path: string): Promise<void> {
  const { nodeId } = await resolveNode(source, path);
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
    queryFn: async ({ signal }) =>
      source ? (await readMotionNotes(source, path, signal)).document : emptyMotionNotes,
    refetchInterval: ({ state }) => (state.data && isAgentAsked(state.data) ? pollMs : false),
  });
}

function isAgentAsked({ notes, renders }: MotionNotesDocument): boolean {
  return (
    notes.some(({ status }) => status === "queued" || status === "working") ||
    renders.some(({ state }) => state === "queued")
  );
}

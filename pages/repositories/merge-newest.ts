import type { RepositorySource } from "./branches.ts";
import { isExpiredRevision } from "./errors.ts";
import { listNodeHistory } from "./history.ts";
import { mergeEdit } from "./merge-edit.ts";
import { statNode } from "./paths.ts";
import { retryOnRetryAfter } from "./retries.ts";
import { readTextFile, type TextRead } from "./text-file.ts";
import type { UnsavedEdit } from "./unsaved-edits.ts";

interface Merge {
  readonly newest: TextRead | null;
  /** Nothing when there was nothing to merge, or when another file has taken the name. */
  readonly merged: UnsavedEdit | undefined;
}

/** Reads a text as it is now, and merges it with what the person has typed. */
export function mergeNewest(
  source: RepositorySource,
  path: string,
  edit: UnsavedEdit | undefined,
  signal?: AbortSignal,
): Promise<Merge> {
  return retryOnRetryAfter(async () => {
    const newest = await readTextFile(source, path, signal);
    if (!newest || !edit) return { newest, merged: undefined };
    return { newest, merged: mergeEdit(await resumeEdit(source, path, edit, signal), newest) };
  }, signal);
}

/**
 * A save may have been done although its answer got lost. Then the edit goes on from there: what the person has sent
 * themselves is nothing to merge with.
 */
async function resumeEdit(
  source: RepositorySource,
  path: string,
  edit: UnsavedEdit,
  signal?: AbortSignal,
): Promise<UnsavedEdit> {
  const { sent, ...typed } = edit;
  if (!sent) return edit;
  try {
    const { revisions, revisionNodeIds } = await listNodeHistory(source, path, "", signal);
    for (const [index, { revisionId }] of revisions.entries()) {
      const nodeId = revisionNodeIds[index]!;
      const admissionId = (await statNode(source, nodeId, signal, revisionId))?.selection?.admissionId;
      const saved = sent.find((one) => one.admissionId === admissionId);
      if (saved) return { ...typed, admissionId: saved.admissionId, base: saved.text, nodeId };
      if (admissionId === edit.admissionId) break;
    }
  } catch (error) {
    if (!isExpiredRevision(error)) throw error;
  }
  return edit;
}

import type { RepositorySource } from "./branches.ts";
import { listConflicts, resolveConflict } from "./conflicts.ts";
import { StaleWriteError } from "./edits.ts";
import { mergeEdit } from "./merge-edit.ts";
import { parentPath } from "./path-names.ts";
import { retryOnRetryAfter } from "./retries.ts";
import { byteOrderMark, readTextFile, type TextRead } from "./text-file.ts";
import type { UnsavedEdit } from "./unsaved-edits.ts";
import { writeTextFile } from "./write-text-file.ts";

/**
 * Two people have saved a text in the same moment, and the service keeps both versions. Where they can be merged, nobody has
 * to choose. Gives nothing when both stay.
 */
export async function mergeConflict(
  source: RepositorySource,
  path: string,
  edit: UnsavedEdit,
): Promise<TextRead | undefined> {
  const newest = await retryOnRetryAfter(() => readTextFile(source, path));
  const merged = newest?.pending === false && !edit.isApart ? mergeEdit(edit, newest) : undefined;
  if (!newest?.nodeId || !merged || merged.isApart) return undefined;
  const { nodeId, admissionId: seen, hasMark } = newest;
  const [conflict, ...others] = await retryOnRetryAfter(() => listConflicts(source, nodeId));
  // A version that was there before waits for somebody's choice.
  if (conflict?.alternatives.length !== 2 || others.length > 0) return undefined;
  const text = hasMark ? byteOrderMark + merged.text : merged.text;
  let admissionId: string;
  try {
    admissionId = await writeTextFile(source, path, text, seen, { nodeId });
  } catch (error) {
    // Somebody has saved again meanwhile.
    if (error instanceof StaleWriteError) return mergeConflict(source, path, edit);
    throw error;
  }
  await resolveConflict(source, { conflict, keep: 0, folder: parentPath(path) });
  return { ...newest, text: merged.text, admissionId };
}

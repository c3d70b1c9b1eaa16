import { repeatWhenLost } from "~/pages/api/repeat.ts";
import type { RepositorySource } from "./branches.ts";
import { listConflicts, resolveConflict } from "./conflicts.ts";
import { ConflictingWriteError, StaleWriteError } from "./edits.ts";
import { mergeNewest } from "./merge-newest.ts";
import { parentPath } from "./path-names.ts";
import { byteOrderMark, type TextRead } from "./text-file.ts";
import type { UnsavedEdit } from "./unsaved-edits.ts";
import { writeTextFile } from "./write-text-file.ts";

const settlePatienceMs = 10 * 60_000;

/**
 * Two people have saved a text in the same moment, and the service keeps both versions. Where they can be merged, nobody has
 * to choose. `kept` are the versions of the edit that the service has kept aside. Gives nothing when they stay apart.
 */
export async function mergeConflict(
  source: RepositorySource,
  path: string,
  edit: UnsavedEdit,
  kept: readonly string[],
): Promise<TextRead | undefined> {
  if (edit.isApart) return undefined;
  const { newest, merged } = await mergeNewest(source, path, edit);
  if (!newest?.nodeId || newest.pending || !merged || merged.isApart) return undefined;
  const { nodeId, admissionId: seen, hasMark } = newest;
  const text = hasMark ? byteOrderMark + merged.text : merged.text;
  let admissionId: string;
  try {
    admissionId = await writeTextFile(source, path, text, seen, { nodeId });
  } catch (error) {
    // Somebody has saved again meanwhile.
    if (error instanceof StaleWriteError) return mergeConflict(source, path, edit, kept);
    if (error instanceof ConflictingWriteError)
      return mergeConflict(source, path, edit, [...kept, error.admissionId]);
    throw error;
  }
  // Nobody waits for this. What can't be settled stays for people to choose from.
  const settle = () => settleMerged(source, path, nodeId, kept);
  repeatWhenLost(settle, { patienceMs: settlePatienceMs }).catch(() => undefined);
  return { ...newest, text: merged.text, admissionId };
}

/** Ends the conflicts that hold nothing but versions that have been merged. */
async function settleMerged(
  source: RepositorySource,
  path: string,
  nodeId: string,
  merged: readonly string[],
): Promise<void> {
  for (const conflict of await listConflicts(source, nodeId)) {
    const { alternatives, projected: keep } = conflict;
    const others = alternatives.filter((_, index) => index !== keep);
    if (others.every(({ node }) => merged.includes(node?.selection?.admissionId ?? "")))
      await resolveConflict(source, { conflict, keep, folder: parentPath(path) });
  }
}

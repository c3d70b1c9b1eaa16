import { diff3Merge } from "node-diff3";
import type { TextRead } from "./text-file.ts";
import type { UnsavedEdit } from "./unsaved-edits.ts";

/**
 * What becomes of unsaved text when its file has been saved anew. Where both have changed the same lines it stays as it is,
 * and saving it keeps both versions. Gives nothing when another file has taken the name, which is no newer version.
 */
export function mergeEdit(edit: UnsavedEdit, newest: TextRead): UnsavedEdit | undefined {
  const { base, nodeId } = edit;
  if (nodeId !== undefined && nodeId !== newest.nodeId) return undefined;
  // Its text is still on its way.
  if (newest.pending) return edit;
  const text = base === undefined ? undefined : mergeTexts(base, edit.text, newest.text);
  return text === undefined ? { ...edit, isApart: true } : { text, ...versionOf(newest) };
}

/** The version that an edit begins from. */
export function versionOf(saved: TextRead | null): Omit<UnsavedEdit, "text"> {
  if (!saved) return { admissionId: "" };
  const { admissionId, text, nodeId, pending } = saved;
  return { admissionId, nodeId, ...(!pending && { base: text }) };
}

/**
 * Two people's changes of one text as one text, line by line. What both have added in one place stands one after the other.
 * Gives nothing when both have changed the same lines.
 */
function mergeTexts(base: string, mine: string, theirs: string): string | undefined {
  const merged: string[] = [];
  for (const { ok, conflict } of diff3Merge(linesOf(mine), linesOf(base), linesOf(theirs))) {
    const lines = ok ?? (conflict && joined(conflict.o, conflict.a, conflict.b));
    if (!lines) return undefined;
    merged.push(...lines);
  }
  return merged.join(theirs.includes("\r\n") ? "\r\n" : "\n");
}

/** Only one side may have changed what was there. The other has at most added something before or after it. */
function joined(
  before: readonly string[],
  mine: readonly string[],
  theirs: readonly string[],
): readonly string[] | undefined {
  const added = (changed: readonly string[], other: readonly string[]): readonly string[] | undefined => {
    const extra = changed.length - before.length;
    if (before.every((line, at) => changed[at] === line)) return [...other, ...changed.slice(before.length)];
    if (extra > 0 && before.every((line, at) => changed[at + extra] === line))
      return [...changed.slice(0, extra), ...other];
    return undefined;
  };
  // Theirs first, as it was saved first.
  return added(mine, theirs) ?? added(theirs, mine);
}

/** What is typed may end its lines in another way than the file, which keeps its own. */
function linesOf(text: string): string[] {
  return text.replaceAll("\r\n", "\n").split("\n");
}

import { useCallback, useSyncExternalStore } from "react";
import { keepOnDisk, readDisk } from "~/pages/base/kept-on-disk.ts";
import { parseRecord } from "~/pages/base/records.ts";
import { holdUnsavedWork, type Leaver } from "~/pages/base/unsaved-work.ts";
import { onOtherPerson } from "~/pages/base/unsent-work.ts";
import { type Move, movedPath } from "./moves.ts";
import { baseName, joinPath, numberedName, parentPath } from "./path-names.ts";

/** What somebody has typed into a file and not saved. */
export interface UnsavedEdit {
  readonly text: string;
  /** Of the version that it began from, which is the only one that a save may replace. */
  readonly admissionId: string;
  /** The text of that version, so that what others save meanwhile can be merged. */
  readonly base?: string;
  readonly nodeId?: string | undefined;
  /** Somebody else has saved other words in the same lines: saving keeps both versions, to choose from. */
  readonly isApart?: boolean;
}

/** They outlive the editors and the window, so that no closed panel, no sign-out and no crash takes them away. */
const edits = new Map<string, UnsavedEdit>();
/** Those that the disk has just as they are. Only others hold the window: what an earlier one left stays there. */
const onDisk = new WeakSet<UnsavedEdit>();
const listeners = new Set<() => void>();
let keys: ReadonlySet<string> = new Set();
let leaver: Leaver | undefined;
let letGo: (() => void) | undefined;
const area = "edit";
const keep = keepOnDisk(area, (key, kept) => {
  const { text, admissionId, base, nodeId, isApart } = parseRecord(kept) ?? {};
  if (edits.has(key) || typeof text !== "string" || typeof admissionId !== "string") return;
  const edit = {
    text,
    admissionId,
    ...(typeof base === "string" && { base }),
    ...(typeof nodeId === "string" && { nodeId }),
    ...(isApart === true && { isApart }),
  };
  edits.set(key, edit);
  onDisk.add(edit);
  publish();
});

onOtherPerson(() => {
  edits.clear();
  publish();
});

export function unsavedEditKey(repositoryId: string, path: string): string {
  return `${repositoryId}:${path}`;
}

export function hasUnsavedEdit(key: string): boolean {
  return edits.has(key);
}

/** Those in one repository, by path. */
export function unsavedEditsIn(
  repositoryId: string,
): readonly (readonly [path: string, edit: UnsavedEdit])[] {
  const prefix = unsavedEditKey(repositoryId, "");
  return [...edits].flatMap(([key, edit]) =>
    key.startsWith(prefix) ? [[key.slice(prefix.length), edit] as const] : [],
  );
}

export function putUnsavedEdit(key: string, edit: UnsavedEdit): void {
  edits.set(key, edit);
  onDisk.delete(edit);
  keep(key, JSON.stringify(edit));
  publish();
}

export function dropUnsavedEdit(key: string): void {
  if (!edits.delete(key)) return;
  keep(key, "");
  publish();
}

/** Takes back an edit that was dropped while it was being saved. */
export function restoreUnsavedEdit(key: string, edit: UnsavedEdit): void {
  // It may also have gone elsewhere with its file.
  if (!edits.has(key) && ![...edits.values()].includes(edit)) putUnsavedEdit(key, edit);
}

/** An edit was saved. What was typed since goes on from the new version. */
export function settleUnsavedEdit(key: string, saved: UnsavedEdit): void {
  const edit = edits.get(key);
  if (edit?.text === saved.text) dropUnsavedEdit(key);
  else if (edit) putUnsavedEdit(key, { ...saved, text: edit.text });
}

/** Unsaved text of a file that is gone makes room for another file of its name. */
export function setAsideUnsavedEdit(key: string, other: string): void {
  const edit = edits.get(key);
  if (!edit) return;
  dropUnsavedEdit(key);
  putUnsavedEdit(other, { text: edit.text, admissionId: "" });
}

/**
 * Edits go where their files went, alone or with a folder around them. One that is there already belongs to a file that
 * is gone: it stays beside, under a name that is free.
 */
export function moveUnsavedEdits(
  repositoryId: string,
  moves: readonly Move[],
  isFile: (path: string) => boolean,
): void {
  for (const [path, edit] of unsavedEditsIn(repositoryId)) {
    const key = unsavedEditKey(repositoryId, path);
    const next = movedPath(path, moves);
    if (next === undefined) continue;
    const nextKey = unsavedEditKey(repositoryId, next);
    const other = edits.get(nextKey);
    if (other) {
      let number = 2;
      const free = () => joinPath(parentPath(next), numberedName(baseName(next), number));
      while (isFile(free()) || edits.has(unsavedEditKey(repositoryId, free()))) number += 1;
      putUnsavedEdit(unsavedEditKey(repositoryId, free()), other);
    }
    edits.delete(key);
    keep(key, "");
    edits.set(nextKey, edit);
    onDisk.delete(edit);
    keep(nextKey, JSON.stringify(edit));
  }
  publish();
}

/** Lets the window go as far as the disk has the edits, for when nobody can save them. */
export async function leaveEditsToDisk(): Promise<void> {
  const kept = new Map(await readDisk(area).catch(() => []));
  for (const [key, edit] of edits) if (kept.get(key) === JSON.stringify(edit)) onDisk.add(edit);
  publish();
}

export function useUnsavedEdit(key: string): UnsavedEdit | undefined {
  const read = useCallback(() => edits.get(key), [key]);
  return useSyncExternalStore(subscribe, read, read);
}

/** The files with unsaved edits. Typing on in one of them changes nothing here. */
export function useUnsavedEditKeys(): ReadonlySet<string> {
  return useSyncExternalStore(subscribe, readKeys, readKeys);
}

function readKeys(): ReadonlySet<string> {
  return keys;
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

function publish(): void {
  if (keys.size !== edits.size || [...edits.keys()].some((key) => !keys.has(key)))
    keys = new Set(edits.keys());
  const isKept = [...edits.values()].every((edit) => onDisk.has(edit));
  const next = edits.size === 0 ? undefined : isKept ? "person" : "document";
  if (next !== leaver) {
    letGo?.();
    letGo = next && holdUnsavedWork(next);
    leaver = next;
  }
  for (const listener of listeners) listener();
}

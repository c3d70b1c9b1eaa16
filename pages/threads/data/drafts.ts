import { useCallback, useEffect, useSyncExternalStore } from "react";
import { keepValues } from "~/pages/base/kept-values.ts";
import { pageEvents, sessionKeys } from "~/pages/base/storage-keys.ts";
import { readStored, storedKeys, writeStored } from "~/pages/base/storage.ts";

/**
 * By key. Each is also written to the session's storage, where it outlives a reload, and to the disk, where it outlives
 * the window.
 */
const drafts = keepValues<string>("draft", {
  write: (text) => text,
  // The disk is read late: a draft that this window knows by now is newer, even when it is empty.
  read(text, key) {
    if (findDraft(key) !== undefined) return undefined;
    writeStored("session", sessionKeys.draft + key, text);
    return text;
  },
});
drafts.onChange(() => void window.dispatchEvent(new Event(pageEvents.draftChange)));

/** The text being written under a key, wherever it is changed. */
export function useDraft(
  key: string,
  from?: string,
): readonly [text: string, set: (change: DraftChange) => void] {
  const text = useSyncExternalStore(
    onDraftChange,
    () => readDraft(key),
    () => "",
  );
  useMovedDraft(key, from);
  return [text, useCallback((change: DraftChange) => setDraft(key, change), [key])];
}

/** What is written under `from`, before the chat is known or by who doesn't know it, moves to the chat's own key. */
export function useMovedDraft(key: string, from: string | undefined): void {
  useEffect(() => {
    if (from === undefined || from === key) return undefined;
    const move = (): void => {
      const earlier = readDraft(from);
      if (!earlier) return;
      const own = readDraft(key);
      setDrafts([
        [from, ""],
        [key, own ? `${own}\n${earlier}` : earlier],
      ]);
    };
    move();
    return onDraftChange(move);
  }, [key, from]);
}

type DraftChange = string | ((text: string) => string);

export function setDraft(key: string, change: DraftChange): void {
  setDrafts([[key, typeof change === "string" ? change : change(readDraft(key))]]);
}

/** Changes several at once: whoever reads them finds all of it, or nothing. */
export function setDrafts(texts: readonly (readonly [key: string, text: string])[]): void {
  for (const [key, text] of texts) writeStored("session", sessionKeys.draft + key, text);
  drafts.change(...texts);
}

/** Adds a text after a blank line, unless the draft has it already. */
export function appendToDraft(key: string, text: string): void {
  setDraft(key, (draft) => (draft.includes(text) ? draft : withParagraph(draft, text)));
}

/** Adds words that come back to what was written meanwhile, once. They may be as short as a part of another word. */
export function withParagraph(draft: string, text: string): string {
  if (`\n\n${draft}\n\n`.includes(`\n\n${text}\n\n`)) return draft;
  return draft.trim() ? `${draft}\n\n${text}` : text;
}

export function readDraft(key: string): string {
  return findDraft(key) ?? "";
}

function findDraft(key: string): string | undefined {
  return drafts.get(key) ?? readStored("session", sessionKeys.draft + key);
}

/** The key of what the person writes to the main chat, or to that of a Space. */
export function chatDraftKey(workspaceId: string, spaceId = ""): string {
  return spaceId ? `${workspaceId}.space.${spaceId}` : `${workspaceId}.chat`;
}

/** What belongs to a Space lies under the key of its chat: only that tells where it was once the person is out. */
export function taskDraftKey(workspaceId: string, taskId: string, spaceId = ""): string {
  return spaceId ? `${chatDraftKey(workspaceId, spaceId)}.task.${taskId}` : `${workspaceId}.${taskId}`;
}

export interface PlaceInSpace {
  readonly spaceId: string;
  /** Empty for the Space's chat. */
  readonly taskId: string;
  /** Of its chat, or of one of its tasks. */
  readonly draftKey: string;
}

/** Where in a Space something is kept: a text, or what goes along with it under a key of its own. */
export function placeInSpace(workspaceId: string, key: string): PlaceInSpace | undefined {
  const prefix = `${workspaceId}.space.`;
  if (!key.startsWith(prefix)) return undefined;
  const [spaceId = "", part, taskId = ""] = key.slice(prefix.length).split(".");
  const draftKey =
    part === "task" ? taskDraftKey(workspaceId, taskId, spaceId) : chatDraftKey(workspaceId, spaceId);
  return { spaceId, taskId, draftKey };
}

/** Whose draft lies under a key: a task's, or else that of a main chat. */
export function placeOfDraft(
  workspaceId: string,
  draftKey: string,
): Pick<PlaceInSpace, "spaceId" | "taskId"> {
  const taskId = draftKey === chatDraftKey(workspaceId) ? "" : draftKey.slice(workspaceId.length + 1);
  return placeInSpace(workspaceId, draftKey) ?? { spaceId: "", taskId };
}

/** The person has left something unsent under the key: a text, or what goes along with it. */
export function hasUnsent(key: string): boolean {
  return draftKeys().some((one) => (one === key || one.startsWith(`${key}.`)) && readDraft(one) !== "");
}

export function draftKeys(): readonly string[] {
  const stored = storedKeys("session").filter((key) => key.startsWith(sessionKeys.draft));
  return [
    ...new Set([
      ...drafts.entries().map(([key]) => key),
      ...stored.map((key) => key.slice(sessionKeys.draft.length)),
    ]),
  ];
}

/** Gives what ends it. */
export function onDraftChange(listener: () => void): () => void {
  window.addEventListener(pageEvents.draftChange, listener);
  return () => window.removeEventListener(pageEvents.draftChange, listener);
}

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
    if (from === undefined) return undefined;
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

export function taskDraftKey(workspaceId: string, taskId: string): string {
  return `${workspaceId}.${taskId}`;
}

/** The person has left something unsent under the key: a text, or what goes along with it. */
export function hasUnsent(key: string): boolean {
  return draftKeys().some((one) => (one === key || one.startsWith(`${key}.`)) && readDraft(one) !== "");
}

/** The Spaces in whose chats something was written. */
export function spacesWithDrafts(workspaceId: string): readonly string[] {
  const prefix = `${workspaceId}.space.`;
  const own = draftKeys().filter((key) => key.startsWith(prefix));
  // What goes along with a text lies under keys of its own.
  return [...new Set(own.map((key) => key.slice(prefix.length).split(".")[0]!))];
}

function draftKeys(): readonly string[] {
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

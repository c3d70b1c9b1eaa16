import { useCallback, useMemo } from "react";
import type { NoteDraft } from "~/pages/agent-work/notes/note-draft.ts";
import { isRecord, parseRecord } from "~/pages/base/records.ts";
import { useDraft } from "~/pages/threads/data/drafts.ts";
import { unsentSuffixes } from "~/pages/threads/sending/kept-unsent.ts";

/** Notes by the id of their file. */
export type Notes = Readonly<Record<string, readonly NoteDraft[]>>;

type ChangeNotes = (next: (notes: Notes) => Notes) => void;

/** The notes that a chat keeps for its next message, without what only this page has of their images. */
export function useKeptNotes(draftKey: string): readonly [notes: Notes, change: ChangeNotes] {
  const [kept, setKept] = useDraft(draftKey + unsentSuffixes.notes);
  const notes = useMemo(() => notesOf(kept), [kept]);
  const change = useCallback<ChangeNotes>(
    (next) =>
      setKept((text) => {
        const changed = Object.entries(next(notesOf(text))).filter(([, list]) => list.length > 0);
        return changed.length > 0 ? JSON.stringify(Object.fromEntries(changed), withoutFiles) : "";
      }),
    [setKept],
  );
  return [notes, change];
}

/** What is damaged counts as none. */
function notesOf(draft: string): Notes {
  const lists = Object.entries(parseRecord(draft) ?? {}).flatMap(([file, list]) =>
    Array.isArray(list) ? [[file, list.filter(isNote)] as const] : [],
  );
  return Object.fromEntries(lists);
}

function isNote(value: unknown): value is NoteDraft {
  return isRecord(value) && typeof value["id"] === "string" && typeof value["text"] === "string";
}

/** A file that was picked doesn't outlast the page, nor does its picture. */
function withoutFiles(key: string, value: unknown): unknown {
  return key === "file" || key === "picture" ? undefined : value;
}

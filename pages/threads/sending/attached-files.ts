import { useEffect, useMemo } from "react";
import { parseRecord, textsOf } from "~/pages/base/records.ts";
import { withoutSlash } from "~/pages/base/workspace-path.ts";
import { onFilesMoved } from "~/pages/repositories/file-moves.ts";
import { type Move, movedPath } from "~/pages/repositories/moves.ts";
import { readDraft, setDraft, useDraft } from "../data/drafts.ts";

const filesSuffix = ".files";
/** Under which the notes on them are kept, as a record by path. */
export const notesSuffix = ".notes";

/** Whose files they are, by the draft keys of the chats that this window has shown. */
const repositories = new Map<string, string>();

onFilesMoved(({ repoId }, moved) =>
  moveAttached(
    repoId,
    moved.flatMap(({ from, to }) => (to === undefined ? [] : [{ from, to }])),
  ),
);

/** The files and folders that a chat's next message takes along. A folder's path ends in a slash. */
export function useAttached(draftKey: string, repositoryId: string): readonly string[] {
  const [kept] = useDraft(draftKey + filesSuffix);
  useEffect(() => void repositories.set(draftKey, repositoryId), [draftKey, repositoryId]);
  return useMemo(() => attachedPaths(kept), [kept]);
}

export function addAttached(draftKey: string, paths: readonly string[]): void {
  changeAttached(draftKey, (all) => [...new Set([...all, ...paths])]);
}

/** Notes as the composer keeps them, by the file that they are on. */
export type KeptNotes = Readonly<Record<string, unknown>>;

/** Those on what a message takes along, whose paths have no leading slash. */
export function readNotes(draftKey: string, attachments: readonly string[]): KeptNotes {
  const kept = Object.entries(parseRecord(readDraft(draftKey + notesSuffix)) ?? {});
  return Object.fromEntries(kept.filter(([path]) => attachments.includes(withoutSlash(path))));
}

/** Files that have notes by now keep those. */
export function addNotes(draftKey: string, notes: KeptNotes): void {
  if (Object.keys(notes).length > 0)
    setDraft(draftKey + notesSuffix, (draft) => JSON.stringify({ ...notes, ...parseRecord(draft) }));
}

/** The notes on a file go with it, or they would stand on it when it is attached again. */
export function dropAttached(draftKey: string, paths: readonly string[]): void {
  changeAttached(draftKey, (all) => all.filter((path) => !paths.includes(path)));
  setDraft(draftKey + notesSuffix, (draft) => {
    const left = Object.entries(parseRecord(draft) ?? {}).filter(([path]) => !paths.includes(path));
    return left.length > 0 ? JSON.stringify(Object.fromEntries(left)) : "";
  });
}

/** What is attached stays attached when it moves, alone or with a folder around it, and keeps its notes. */
export function moveAttached(repositoryId: string, moves: readonly Move[]): void {
  const follow = (path: string): string => movedPath(path, moves) ?? path;
  for (const [draftKey, own] of repositories) {
    const paths = attachedPaths(readDraft(draftKey + filesSuffix));
    if (own !== repositoryId || paths.every((path) => follow(path) === path)) continue;
    setDraft(draftKey + filesSuffix, JSON.stringify([...new Set(paths.map(follow))]));
    setDraft(draftKey + notesSuffix, (draft) => {
      const notes = Object.entries(parseRecord(draft) ?? {});
      return draft && JSON.stringify(Object.fromEntries(notes.map(([path, on]) => [follow(path), on])));
    });
  }
}

function changeAttached(draftKey: string, change: (paths: readonly string[]) => readonly string[]): void {
  setDraft(draftKey + filesSuffix, (draft) => {
    const before = attachedPaths(draft);
    const after = change(before);
    return after.length === before.length ? draft : JSON.stringify(after);
  });
}

/** What is damaged counts as none. */
function attachedPaths(draft: string): readonly string[] {
  try {
    return textsOf(JSON.parse(draft || "[]"));
  } catch {
    return [];
  }
}

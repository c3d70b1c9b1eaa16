import { useEffect, useMemo } from "react";
import { movesOf, onFilesMoved } from "~/pages/repositories/files-moved.ts";
import type { Move } from "~/pages/repositories/moved-paths.ts";
import { useDraft } from "../data/drafts.ts";
import { keepUnsent, parseFiles, unsentSuffixes } from "./kept-unsent.ts";

/** Whose files they are, by the draft keys of the chats that this window has shown. */
const repositories = new Map<string, string>();

onFilesMoved(({ repoId }, moved) => moveAttached(repoId, movesOf(moved)));

/** The files and folders that a chat's next message takes along. A folder's path ends in a slash. */
export function useAttached(draftKey: string, repositoryId: string): readonly string[] {
  const [kept] = useDraft(draftKey + unsentSuffixes.files);
  useEffect(() => void repositories.set(draftKey, repositoryId), [draftKey, repositoryId]);
  return useMemo(() => parseFiles(kept), [kept]);
}

/** What is attached stays attached when it moves, alone or with a folder around it, and keeps its notes. */
export function moveAttached(repositoryId: string, moves: readonly Move[]): void {
  for (const [draftKey, own] of repositories)
    if (own === repositoryId) keepUnsent(draftKey, { type: "renamed", moves });
}

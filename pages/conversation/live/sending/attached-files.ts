import { setDraft } from "../data/drafts.ts";

/** Under which a chat keeps the files of its next message. */
export const filesSuffix = ".files";

/** The draft's files and folders; a folder's path ends in a slash. What is damaged counts as none. */
export function attachedPaths(draft: string): readonly string[] {
  try {
    const paths: unknown = JSON.parse(draft || "[]");
    return Array.isArray(paths) ? paths.filter((path) => typeof path === "string") : [];
  } catch {
    return [];
  }
}

export function addAttached(draftKey: string, paths: readonly string[]): void {
  changeAttached(draftKey, (all) => [...new Set([...all, ...paths])]);
}

/** Takes out what a message has taken along. */
export function dropAttached(draftKey: string, paths: readonly string[]): void {
  changeAttached(draftKey, (all) => all.filter((path) => !paths.includes(path)));
}

function changeAttached(draftKey: string, change: (paths: readonly string[]) => readonly string[]): void {
  setDraft(draftKey + filesSuffix, (draft) => {
    const before = attachedPaths(draft);
    const after = change(before);
    return after.length === before.length ? draft : JSON.stringify(after);
  });
}

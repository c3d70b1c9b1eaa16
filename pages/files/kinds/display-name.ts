import type { FileEntry } from "../client/file-entry.ts";

/** A kit goes by its name without the ending that makes a folder one. */
export function entryDisplayName({ name, kit }: Pick<FileEntry, "name" | "kit">): string {
  return kit ? name.replace(/\.kit$/i, "") : name;
}

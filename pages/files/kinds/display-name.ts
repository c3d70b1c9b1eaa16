/*
 * Shows a kit by its display name, other entries as named.
 */
import type { FileEntry } from "../client/file-entry.ts";
import { kitDisplayName } from "../kits/kit-paths.ts";

export function entryDisplayName({ name, kit }: Pick<FileEntry, "name" | "kit">): string {
  return kit ? kitDisplayName(name) : name;
}

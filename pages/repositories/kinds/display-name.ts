/*
 * Shortens the names of kits and leaves those of other entries alone.
 */
import type { FileEntry } from "../file-entry.ts";
import { kitDisplayName } from "./kit-paths.ts";

export function entryDisplayName({ name, kit }: Pick<FileEntry, "name" | "kit">): string {
  return kit ? kitDisplayName(name) : name;
}

import type { RefObject } from "react";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { downloadSelection } from "~/pages/repositories/downloads.ts";
import { type FileEntry, withAnyContent } from "~/pages/repositories/file-entry.ts";
import { useSaveFiles } from "~/pages/repositories/use-save-files.ts";

/** Saves a file, or all that is selected with it. The next save begins once the last one runs. */
export function useSaveSelection(source: RepositorySource | undefined, view?: RefObject<Element | null>) {
  const saves = useSaveFiles({ view });
  const isPreparing = saves.saving?.state === "preparing";
  return {
    saves,
    isPreparing,
    save(file: FileEntry, paths: readonly string[]): void {
      if (!source || isPreparing) return;
      const label = paths.length > 1 ? `${paths.length} items` : file.name;
      saves.save(label, (onStart, isAgain) =>
        downloadSelection(source, isAgain ? withAnyContent(file) : file, paths, onStart),
      );
    },
  };
}

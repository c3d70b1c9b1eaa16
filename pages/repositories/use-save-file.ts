import type { RepositorySource } from "./branches.ts";
import { downloadFile } from "./downloads.ts";
import { type FileEntry, withAnyContent } from "./file-entry.ts";
import { useSaveFiles } from "./use-save-files.ts";

/** Saves one file to the disk; there is nothing to save before its upload is finished. */
export function useSaveFile(
  file: FileEntry | undefined,
  source: RepositorySource | undefined,
): { readonly save?: () => void; readonly pending: boolean } {
  const { repository, branchId } = source ?? {};
  const { saving, save } = useSaveFiles({
    toastId: `download:${repository?.repoId}:${branchId}:${file?.path}`,
  });
  const isReady = source && file?.content?.id && !file.pending;
  return {
    ...(isReady && {
      save: () =>
        save(file.name, (onStart, isAgain) =>
          downloadFile(source, isAgain ? withAnyContent(file) : file, "", onStart),
        ),
    }),
    pending: saving !== undefined && saving.state !== "failed",
  };
}

import { WordedError } from "~/pages/api/errors.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { downloadFile } from "~/pages/repositories/downloads.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { useSaveFiles } from "~/pages/repositories/use-save-files.ts";

/** Beside what else the piece has to say, so that a download can be cancelled until it is done. */
const toastId = "motion-video";

/** Saves an exported video to the disk, by its path. */
export function useVideoDownload(source: RepositorySource | undefined): (path: string) => void {
  const { save } = useSaveFiles({ toastId });
  return (path) => {
    const file = placeholderFileEntry(source?.repository.workspaceId ?? "", normalizeWorkspacePath(path));
    save(file.name, async (onStart) => {
      try {
        if (!source) throw new WordedError("These files aren’t ready yet.");
        return await downloadFile(source, file, "", onStart);
      } catch (cause) {
        throw new WordedError(`Couldn’t download the video: ${errorText(cause)}`, { cause });
      }
    });
  };
}

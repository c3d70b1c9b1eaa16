import { useMutation } from "@tanstack/react-query";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { downloadFile } from "~/pages/repositories/downloads.ts";
import { placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { tellPieceFailure } from "../motion-toast.ts";

/** Saves an exported video to the disk. */
export function useVideoDownload(source: RepositorySource | undefined) {
  return useMutation({
    mutationFn: async (path: string) => {
      if (!source) throw new Error("These files aren’t ready yet.");
      const { workspaceId } = source.repository;
      await downloadFile(source, placeholderFileEntry(workspaceId, normalizeWorkspacePath(path)));
    },
    onError: (error) => tellPieceFailure(error, "Couldn’t download the video"),
  });
}

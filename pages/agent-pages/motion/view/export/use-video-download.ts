import { useMutation } from "@tanstack/react-query";
import { errorMessage, errorMessageOr } from "~/pages/api/errors.ts";
import { downloadFile } from "~/pages/files/client/downloads.ts";
import { placeholderFileEntry } from "~/pages/files/client/file-entry.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { toast } from "~/pages/ui/toast.tsx";
import type { MotionNotes } from "../../data/use-motion-notes.ts";
import { motionToast } from "../motion-toast.ts";

/** Saves an exported video to the disk. */
export function useVideoDownload({ needSource }: MotionNotes) {
  return useMutation({
    mutationFn: async (path: string) => {
      const source = needSource();
      const { workspaceId = "" } = source.repository;
      await downloadFile(source, placeholderFileEntry(workspaceId, normalizeWorkspacePath(path)));
    },
    onError: (error) =>
      toast.error(`Couldn’t download the video: ${errorMessageOr(error, errorMessage(error))}`, motionToast),
  });
}

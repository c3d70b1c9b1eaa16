import { useMutation } from "@tanstack/react-query";
import { toast } from "~/pages/ui/toast.tsx";
import type { RepositorySource } from "../client/branches.ts";
import { downloadFile } from "../client/downloads.ts";
import { errorText } from "../client/errors.ts";
import type { FileEntry } from "../client/file-entry.ts";

/** Saves one file to disk; there is nothing to save before its upload is finished. */
export function useDownloadFile(
  file: FileEntry | undefined,
  source: RepositorySource | undefined,
): { readonly download?: () => void; readonly pending: boolean } {
  const { mutate, isPending } = useMutation({
    mutationFn: () => downloadFile(source!, file!),
    onSuccess: (hasStarted) => {
      if (hasStarted) toast(`Download started for ${file!.name}`);
    },
    onError: (error) => {
      toast.error(errorText(error), { action: { label: "Try again", onClick: () => mutate() } });
    },
  });
  const isReady = source && file?.content?.id && !file.pending;
  return { ...(isReady && { download: () => mutate() }), pending: isPending };
}

import { useEffect, useRef, useState } from "react";
import { toast } from "~/pages/ui/toast.tsx";
import type { RepositorySource } from "../client/branches.ts";
import { downloadSelection } from "../client/downloads.ts";
import { errorText } from "../client/errors.ts";
import type { FileEntry } from "../client/file-entry.ts";

interface DownloadNotice {
  readonly text: string;
  readonly state: "pending" | "failed";
}

/** Saves files to disk, one download at a time, and tells how it goes. */
export function useFileDownload(source: RepositorySource | undefined) {
  const [notice, setNotice] = useState<DownloadNotice>();
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  const download = async (file: FileEntry, paths: readonly string[]): Promise<void> => {
    if (!source || notice?.state === "pending") return;
    const label = paths.length > 1 ? `${paths.length} items` : file.name;
    setNotice({ text: `Preparing ${label} for download…`, state: "pending" });
    try {
      const hasStarted = await downloadSelection(source, file, paths);
      if (!isShown.current) return;
      setNotice(undefined);
      if (hasStarted) toast(`Download started for ${label}`);
    } catch (error) {
      if (isShown.current) setNotice({ text: errorText(error), state: "failed" });
    }
  };
  return {
    download,
    notice,
    dismiss: () => setNotice(undefined),
    isPreparing: notice?.state === "pending",
  };
}

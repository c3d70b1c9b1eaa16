import { Button } from "~/pages/ui/button.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { DownloadIcon } from "~/pages/ui/icons.tsx";
import type { RepositorySource } from "../client/branches.ts";
import type { FileEntry } from "../client/file-entry.ts";
import { useDownloadFile } from "./use-download-file.ts";

// Neither shows while there is nothing to save.

interface DownloadButtonProps {
  readonly file: FileEntry | undefined;
  readonly source: RepositorySource | undefined;
}

export function DownloadButton({ file, source }: DownloadButtonProps) {
  const { download, pending } = useDownloadFile(file, source);
  return (
    download && (
      <Button variant="soft" size="sm" pending={pending} onClick={download}>
        <DownloadIcon />
        Download
      </Button>
    )
  );
}

export function DownloadIconButton({ file, source }: DownloadButtonProps) {
  const { download, pending } = useDownloadFile(file, source);
  return (
    download && (
      <IconButton label={`Download ${file?.name}`} pending={pending} onClick={download}>
        <DownloadIcon />
      </IconButton>
    )
  );
}

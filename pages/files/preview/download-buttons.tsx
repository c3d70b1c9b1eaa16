import type { RepositorySource } from "~/pages/repositories/branches.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { useSaveFile } from "~/pages/repositories/use-save-file.ts";
import { Button } from "~/pages/ui/button.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { DownloadIcon } from "~/pages/ui/icons.tsx";

// Neither shows while there is nothing to save.

interface DownloadButtonProps {
  readonly file: FileEntry | undefined;
  readonly source: RepositorySource | undefined;
}

export function DownloadButton({ file, source }: DownloadButtonProps) {
  const { save, pending } = useSaveFile(file, source);
  return (
    save && (
      <Button variant="soft" size="sm" pending={pending} onClick={save}>
        <DownloadIcon />
        Download
      </Button>
    )
  );
}

export function DownloadIconButton({ file, source }: DownloadButtonProps) {
  const { save, pending } = useSaveFile(file, source);
  return (
    save && (
      <IconButton label={`Download ${file?.name}`} pending={pending} onClick={save}>
        <DownloadIcon />
      </IconButton>
    )
  );
}

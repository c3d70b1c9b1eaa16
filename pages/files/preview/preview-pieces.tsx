import { Button } from "~/pages/ui/button.tsx";
import { DownloadIcon } from "~/pages/ui/icons.tsx";
import { fileKindLabel } from "../kinds/kind-label.ts";
import { formatSizeDecimal } from "../kinds/size.ts";
import { FilePreview } from "../pictures/file-preview.tsx";
import type { PreviewProps } from "./preview-props.ts";
import { useDownloadFile } from "./use-download-file.ts";

type FileProps = Pick<PreviewProps, "file" | "source">;

/** A file that the page can't look into. */
export function FileCard({ file, source }: FileProps) {
  return (
    <div className="grid h-full place-content-center justify-items-center gap-4 p-6 text-center">
      <FilePreview file={file} repositoryId={source.repository.repoId ?? ""} className="w-40" />
      <div>
        <p className="text-row-title wrap-anywhere">{file.name}</p>
        <p className="text-meta">
          {fileKindLabel(file)} · {formatSizeDecimal(file.content?.sizeBytes)}
        </p>
      </div>
      <DownloadButton file={file} source={source} />
    </div>
  );
}

export function DownloadButton({ file, source }: FileProps) {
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

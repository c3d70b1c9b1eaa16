import { fileKindLabel } from "~/pages/repositories/kinds/kind-label.ts";
import { formatSizeDecimal } from "~/pages/repositories/kinds/size.ts";
import { FilePreview } from "../pictures/file-preview.tsx";
import { DownloadButton } from "./download-buttons.tsx";
import type { PreviewProps } from "./preview-props.ts";

type FileProps = Pick<PreviewProps, "file" | "source">;

/** A file that the page can't look into. */
export function FileCard({ file, source }: FileProps) {
  return (
    <div className="grid h-full place-content-center justify-items-center gap-4 p-6 text-center">
      <FilePreview file={file} repositoryId={source.repository.repoId} fit="inset" className="w-40" />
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

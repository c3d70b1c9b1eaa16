import { FileKindIcon } from "~/pages/repositories/kinds/file-kind-icon.tsx";
import { fileKindLabel } from "~/pages/repositories/kinds/kind-label.ts";
import { formatSizeDecimal } from "~/pages/repositories/kinds/size.ts";
import { thumbnailContentId } from "~/pages/repositories/thumbnail-query.ts";
import { FilePreview } from "../pictures/file-preview.tsx";
import { DownloadButton } from "./download-buttons.tsx";
import type { PreviewProps } from "./preview-props.ts";

type FileProps = Pick<PreviewProps, "file" | "source">;

/** A file that the page can't look into. */
export function FileCard({ file, source }: FileProps) {
  return (
    <div className="grid h-full place-content-center justify-items-center gap-4 p-6 text-center">
      {thumbnailContentId(file) ? (
        <FilePreview file={file} repositoryId={source.repository.repoId} fit="inset" className="w-40" />
      ) : (
        <span className="grid size-20 place-items-center rounded-2xl bg-fill text-fg-secondary">
          <FileKindIcon entry={file} className="size-8" />
        </span>
      )}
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

import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { FilePreview } from "../pictures/file-preview.tsx";
import { CannotShowNotice } from "../viewer-support/cannot-show-notice.tsx";
import { previewUrlQuery } from "./preview-queries.ts";
import type { PreviewProps } from "./preview-props.ts";

export default function MediaPreview({ file, source }: PreviewProps) {
  const { data: url, isError } = useQuery(previewUrlQuery(source, file));
  const [hasFailed, setFailed] = useState(false);
  const kind = file.content?.mimeType.split("/")[0];
  if (isError || hasFailed)
    return (
      <CannotShowNotice>
        {kind === "video"
          ? "This video can't play here."
          : kind === "audio"
            ? "This sound can't play here."
            : "This image can't be shown here."}
      </CannotShowNotice>
    );
  const common = { src: url, onError: () => setFailed(true) };
  return (
    <div className="grid size-full grid-cols-[minmax(0,1fr)] grid-rows-[minmax(0,1fr)] place-items-center overflow-hidden p-4">
      {kind === "video" ? (
        // oxlint-disable-next-line jsx-a11y/media-has-caption -- people's own videos come without
        <video {...common} controls aria-label={file.name} className="max-h-full max-w-full rounded-lg" />
      ) : kind === "audio" ? (
        // oxlint-disable-next-line jsx-a11y/media-has-caption -- see above
        <audio {...common} controls aria-label={file.name} className="w-full max-w-112" />
      ) : url ? (
        <img {...common} alt={file.name} className="max-h-full max-w-full rounded-lg object-contain" />
      ) : (
        <FilePreview
          file={file}
          repositoryId={source.repository.repoId ?? ""}
          className="h-full max-w-full"
        />
      )}
    </div>
  );
}

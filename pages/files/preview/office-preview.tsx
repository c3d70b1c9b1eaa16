import { useQuery } from "@tanstack/react-query";
import { officeDocKind } from "../client/document-kinds.ts";
import { thumbnailQuery } from "../pictures/thumbnail-query.ts";
import { CannotShowNotice } from "../viewer-support/cannot-show-notice.tsx";
import { OfficeRenditionView } from "../viewer-support/office-rendition-view.tsx";
import { FileCard } from "./file-card.tsx";
import type { PreviewProps } from "./preview-props.ts";

export default function OfficePreview({ file, source }: PreviewProps) {
  const { data: thumbnail, isError } = useQuery(thumbnailQuery(source.repository, file.content?.id ?? ""));
  if (isError) return <CannotShowNotice>This file can't be shown here.</CannotShowNotice>;
  return (
    <OfficeRenditionView
      kind={officeDocKind(file.name)!}
      name={file.name}
      thumbnail={thumbnail}
      none={<FileCard file={file} source={source} />}
    />
  );
}

import { useQuery } from "@tanstack/react-query";
import { isPptxName, officeDocKind } from "~/pages/repositories/document-kinds.ts";
import { useThumbnail } from "~/pages/repositories/use-thumbnail.ts";
import { CannotShowNotice } from "~/pages/viewers/cannot-show-notice.tsx";
import { FileCard } from "./file-card.tsx";
import { OfficeRenditionView } from "./office-rendition-view.tsx";
import { isText } from "./preview-kinds.ts";
import type { PreviewProps } from "./preview-props.ts";
import { previewUrlQuery } from "./preview-queries.ts";
import TextPreview from "./text-preview.tsx";

export default function OfficePreview(props: PreviewProps) {
  const { file, source } = props;
  const { id: contentId = "", sizeBytes: size = 0n } = file.content ?? {};
  const { data: url } = useQuery({
    ...previewUrlQuery(source, file),
    enabled: isPptxName(file.name),
  });
  const { data: thumbnail, hasFailed } = useThumbnail(source.repository, contentId);
  // A table that is written in text can always be read as one.
  if (isText(file) && (hasFailed || (thumbnail && !thumbnail.renditionUrl)))
    return <TextPreview {...props} />;
  if (hasFailed) return <CannotShowNotice />;
  return (
    <OfficeRenditionView
      kind={officeDocKind(file.name)!}
      name={file.name}
      thumbnail={thumbnail}
      original={url ? { url, size, contentId } : undefined}
      none={<FileCard file={file} source={source} />}
    />
  );
}

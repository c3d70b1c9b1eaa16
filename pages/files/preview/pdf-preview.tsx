import { useQuery } from "@tanstack/react-query";
import { PagedDocumentViewer } from "~/pages/viewers/pdf/paged-document-viewer.tsx";
import { previewUrlQuery } from "./preview-queries.ts";
import type { PreviewProps } from "./preview-props.ts";

export default function PdfPreview({ file, source }: PreviewProps) {
  const { data: url, isError } = useQuery(previewUrlQuery(source, file));
  return (
    <PagedDocumentViewer url={url} failed={isError} name={file.name} size={file.content?.sizeBytes ?? 0n} />
  );
}

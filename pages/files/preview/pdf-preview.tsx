import { useQuery } from "@tanstack/react-query";
import { PdfDocumentViewer } from "~/pages/viewers/pdf/pdf-document-viewer.tsx";
import type { PreviewProps } from "./preview-props.ts";
import { previewUrlQuery } from "./preview-queries.ts";

export default function PdfPreview({ file, source }: PreviewProps) {
  const { data: url, isError } = useQuery(previewUrlQuery(source, file));
  return (
    <PdfDocumentViewer url={url} failed={isError} name={file.name} size={file.content?.sizeBytes ?? 0n} />
  );
}

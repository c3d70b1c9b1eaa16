import { useQuery } from "@tanstack/react-query";
import { failureOf } from "~/pages/api/repeat.ts";
import { PdfDocumentViewer } from "~/pages/viewers/pdf/pdf-document-viewer.tsx";
import type { PreviewProps } from "./preview-props.ts";
import { previewUrlQuery } from "./preview-queries.ts";

export default function PdfPreview({ file, source }: PreviewProps) {
  const reading = useQuery(previewUrlQuery(source, file));
  return (
    <PdfDocumentViewer
      url={reading.data}
      renew={async () => (await reading.refetch()).data}
      failed={failureOf(reading) !== null}
      name={file.name}
      size={file.content?.sizeBytes ?? 0n}
    />
  );
}

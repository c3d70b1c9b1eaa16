import { useQuery } from "@tanstack/react-query";
import { failureOf } from "~/pages/api/repeat.ts";
import { CannotShowNotice } from "~/pages/viewers/cannot-show-notice.tsx";
import { MediaViewer } from "~/pages/viewers/media/media-viewer.tsx";
import { useModelFile } from "~/pages/viewers/model3d/use-model-file.ts";
import type { PreviewProps } from "./preview-props.ts";
import { previewUrlQuery } from "./preview-queries.ts";

export default function ModelPreview({ file, source, isPeek, onStep }: PreviewProps) {
  const reading = useQuery(previewUrlQuery(source, file));
  const link = reading.data;
  const { id = "", sizeBytes } = file.content ?? {};
  const model = useModelFile(link ? { link, version: id, sizeBytes: Number(sizeBytes) } : undefined);
  if (failureOf(reading)) return <CannotShowNotice />;
  return <MediaViewer label={file.name} media={{ kind: "model", model }} isPeek={isPeek} onStep={onStep} />;
}

import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { failureOf } from "~/pages/api/repeat.ts";
import { fileDragSource } from "~/pages/repositories/drag/file-drag-source.ts";
import { thumbhashDataUrl } from "~/pages/repositories/thumbhash.ts";
import { thumbnailContentId, thumbnailQuery } from "~/pages/repositories/thumbnail-query.ts";
import { useSteadyAddress } from "~/pages/repositories/use-steady-address.ts";
import { CannotShowNotice } from "~/pages/viewers/cannot-show-notice.tsx";
import { MediaViewer } from "~/pages/viewers/media/media-viewer.tsx";
import type { ViewerMedia } from "~/pages/viewers/media/viewer-media.ts";
import { Opening } from "~/pages/viewers/opening.tsx";
import { MediaLoading } from "~/pages/viewers/players/media-loading.tsx";
import { FilePreview } from "../pictures/file-preview.tsx";
import type { PreviewProps } from "./preview-props.ts";
import { previewUrlQuery } from "./preview-queries.ts";

const lostTexts = {
  image: "This image can't be shown here.",
  video: "This video can't play here.",
  audio: "This sound can't play here.",
} as const;

/** A picture, a video or a sound. */
export default function MediaPreview({ file, source, isPeek, onStep }: PreviewProps) {
  const reading = useQuery(previewUrlQuery(source, file));
  const standIns = useStandIns({ file, source });
  const { name, path, workspaceId, content } = file;
  const kind = content?.mimeType.split("/")[0] as keyof typeof lostTexts;
  const item = content?.id ?? path;
  const renew = async () => (await reading.refetch()).data;
  const { src = "", isBroken, onError } = useSteadyAddress({ item, url: reading.data, renew });
  if (failureOf(reading) || isBroken)
    return (
      <CannotShowNotice>
        <FilePreview
          file={file}
          repositoryId={source.repository.repoId}
          fit="inset"
          className="mx-auto mb-4 w-60 max-w-full"
        />
        {lostTexts[kind]}
      </CannotShowNotice>
    );

  const common = { item, src, alt: name, onError };
  const size = content?.imageWidth ? { width: content.imageWidth, height: content.imageHeight } : {};
  const sound = { workspaceId, repositoryId: source.repository.repoId, path };
  const media: ViewerMedia | undefined =
    kind === "image"
      ? { kind, standIns, ...size, ...common }
      : src
        ? { ...common, ...(kind === "audio" ? { kind: "sound", sound } : { kind: "video" }) }
        : undefined;
  return (
    <MediaViewer
      label={name}
      media={media}
      isPeek={isPeek}
      onStep={onStep}
      drag={isPeek ? undefined : fileDragSource(source.repository.repoId, [path], { thread: false })}
      placeholder={kind === "audio" ? <MediaLoading name={name} /> : <Opening name={name} />}
    />
  );
}

/** What there is to see of a picture before it has loaded, from the worst to the best. */
function useStandIns({ file, source }: Pick<PreviewProps, "file" | "source">): readonly string[] {
  const { data: thumbnail } = useQuery(thumbnailQuery(source.repository, thumbnailContentId(file)));
  const hash = file.content?.thumbhash;
  const url = thumbnail?.url;
  return useMemo(() => [thumbhashDataUrl(hash) ?? "", url ?? ""].filter(Boolean), [hash, url]);
}

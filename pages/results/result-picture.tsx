import { usePublishedFile } from "~/pages/repositories/revisions/published-file.ts";
import { thumbhashDataUrl } from "~/pages/repositories/thumbhash.ts";
import { shownKind } from "~/pages/threads/work/result-kind.ts";
import { Chip } from "~/pages/ui/chip.tsx";
import { ModelIcon } from "~/pages/ui/icons.tsx";
import { MediaTile } from "~/pages/ui/media/media-tile.tsx";
import { previewUrlOf, type ResultPlace, shownFileOf } from "./result-place.ts";
import { resultLabel } from "./result-texts.ts";
import type { TaskResult } from "./task-results.ts";

interface ResultPictureProps {
  readonly place: ResultPlace;
  readonly result: TaskResult;
  /** Its file isn't asked for before it was near the view. */
  readonly isSeen: boolean;
  /** Makes it a button. */
  readonly onOpen?: () => void;
  readonly className?: string;
}

/** What a result looks like, with a badge when it is more than a picture. */
export function ResultPicture({ place, result, isSeen, onOpen, className }: ResultPictureProps) {
  const { state, src, placeholder, video, isGone } = useResultPicture(place, result, isSeen);
  const isModel = shownKind(result) === "model";
  const hasPicture = !isModel || result.poster !== undefined;
  return (
    <MediaTile
      aspect="4:3"
      kind={shownKind(result) === "video" ? "video" : "image"}
      poster={src}
      placeholder={placeholder}
      video={video}
      corner={isModel && <Chip variant="on-media">3D</Chip>}
      state={!hasPicture ? "empty" : isGone ? "failed" : state === "ready" ? "ready" : "loading"}
      icon={ModelIcon}
      aria-label={resultLabel(result)}
      onClick={onOpen}
      className={className}
    />
  );
}

/** The small picture of a result; of a 3D model, that of the draft which stands for it. */
export function useResultPicture(place: ResultPlace, result: TaskResult, enabled = true) {
  const kind = shownKind(result);
  const pictured = kind === "audio" ? undefined : kind === "model" ? result.poster : result;
  const { state, file } = usePublishedFile(place.workspaceId, pictured && shownFileOf(place, pictured), {
    enabled,
  });
  const isPicture = kind !== "video";
  const preview = (pictured && previewUrlOf(place, pictured)) || undefined;
  return {
    state,
    src: file?.thumbnail ?? (isPicture ? (file?.url ?? preview) : undefined),
    placeholder: thumbhashDataUrl(file?.thumbhash),
    video: isPicture ? undefined : file?.url,
    isGone: state === "missing" || state === "failed",
  };
}

import { usePublishedFile } from "~/pages/repositories/revisions/published-file.ts";
import { thumbhashDataUrl } from "~/pages/repositories/thumbhash.ts";
import { kindIcons, shownKind } from "~/pages/threads/work/result-kind.ts";
import { iconSize, MediaMissingIcon } from "~/pages/ui/icons.tsx";
import { previewUrlOf, type ResultPlace, shownFileOf } from "./result-place.ts";
import type { TaskResult } from "./task-results.ts";

interface ResultThumbProps {
  readonly place: ResultPlace;
  readonly result: TaskResult;
}

/** A result in a few pixels: its picture, or what kind it is. */
export function ResultThumb({ place, result }: ResultThumbProps) {
  const { src, isGone } = useResultPicture(place, result);
  if (src) return <img src={src} alt="" className="size-full object-cover" />;
  const Icon = isGone ? MediaMissingIcon : kindIcons[shownKind(result)];
  return (
    <span aria-hidden className="grid place-items-center">
      <Icon size={iconSize.md} />
    </span>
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

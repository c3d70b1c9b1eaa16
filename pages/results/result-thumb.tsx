/*
 * Shows a result as a small image or, where no picture address is to be had, as an icon.
 */
import { kindIcons, shownKind } from "~/pages/threads/work/result-kind.ts";
import { iconSize, MediaMissingIcon } from "~/pages/ui/icons.tsx";
import { useResultPicture } from "./result-picture.tsx";
import type { ResultPlace } from "./result-place.ts";
import type { TaskResult } from "./task-results.ts";

interface ResultThumbProps {
  readonly place: ResultPlace;
  readonly result: TaskResult;
}

/** A result in a few pixels: its picture, or what kind it is. */
export function ResultThumb({ place, result }: ResultThumbProps) {
  // Without a third argument the hook is enabled, so the file is asked for at once, in view or
  // not.
  const { src, isGone } = useResultPicture(place, result);
  if (src) return <img src={src} alt="" className="size-full object-cover" />;
  // Reached only without a src: a preview that is still there wins over a file that is gone.
  const Icon = isGone ? MediaMissingIcon : kindIcons[shownKind(result)];
  return (
    <span aria-hidden className="grid place-items-center">
      <Icon size={iconSize.md} />
    </span>
  );
}

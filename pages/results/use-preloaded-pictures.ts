import { useEffect } from "react";
import { usePublishedFile } from "~/pages/repositories/revisions/published-file.ts";
import { shownKind } from "~/pages/threads/work/result-kind.ts";
import { type ResultPlace, shownFileOf } from "./result-place.ts";
import type { TaskResult } from "./task-results.ts";

/** Has the pictures around the shown one decoded before anybody steps to them. */
export function usePreloadedPictures(
  place: ResultPlace,
  [next, previous]: readonly [next: TaskResult | undefined, previous: TaskResult | undefined],
  isReady: boolean,
): void {
  const after = usePictureUrl(place, next, isReady);
  const before = usePictureUrl(place, previous, isReady);
  useEffect(() => {
    for (const url of [after, before]) {
      if (!url) continue;
      const image = new Image();
      image.src = url;
      // If it can't be loaded, the viewer says so once the person gets there.
      image.decode().catch(() => undefined);
    }
  }, [after, before]);
}

function usePictureUrl(place: ResultPlace, result: TaskResult | undefined, enabled: boolean) {
  const isPicture = result !== undefined && shownKind(result) === "image";
  const { file } = usePublishedFile(place.workspaceId, isPicture ? shownFileOf(place, result) : undefined, {
    enabled,
  });
  return enabled ? file?.url : undefined;
}

/*
 * Gathers what a viewer needs for one result: its media, a text for when there is none, the aspect
 * and the loading state. The published file comes first; without it a video falls back to its
 * small copy and a picture to its preview address. The chosen address goes through
 * useSteadyAddress, whose src and error handler are handed on in the media, so a failed load in
 * the viewer is reported back to that hook.
 */
import { useMemo, useState } from "react";
import { hasChanged } from "~/pages/repositories/revisions/published-as.ts";
import { usePublishedFile } from "~/pages/repositories/revisions/published-file.ts";
import { thumbhashDataUrl } from "~/pages/repositories/thumbhash.ts";
import { useSteadyAddress } from "~/pages/repositories/use-steady-address.ts";
import { shownKind } from "~/pages/threads/work/result-kind.ts";
import type { ViewerMedia } from "~/pages/viewers/media/viewer-media.ts";
import { useModelFile } from "~/pages/viewers/model3d/use-model-file.ts";
import { previewUrlOf, type ResultPlace, shownFileOf } from "./result-place.ts";
import { resultLabel, resultPlaceholderText } from "./result-texts.ts";
import { chaptersOf } from "./sequence-plan.ts";
import type { TaskResult } from "./task-results.ts";
import { useSequencePlan } from "./use-sequence-plan.ts";

interface ShownIn {
  /** The turn that goes on; empty for none. */
  readonly workingTurn: string;
  /** Nothing lies over it. */
  readonly isInView: boolean;
}

/** What there is to see or to hear of a result, and what to say while there is nothing. */
export function useResultMedia(place: ResultPlace, result: TaskResult, { workingTurn, isInView }: ShownIn) {
  const { workspaceId } = place;
  const kind = shownKind(result);
  const shown = shownFileOf(place, result);
  const published = usePublishedFile(workspaceId, shown);
  const standIn = useStandIn(place, result);
  const isStandIn = !published.file && standIn.video !== undefined;
  const poster = usePublishedFile(workspaceId, result.poster && shownFileOf(place, result.poster));
  // Hooks have to run on every render, so the kind is decided in the argument: anything but a
  // video passes undefined.
  const plan = useSequencePlan(workspaceId, kind === "video" ? shown : undefined);
  // Holds the address that was loaded and not a flag, so a new src counts as not loaded until its
  // own onLoad, without a reset.
  const [loaded, setLoaded] = useState("");

  const { file } = published;
  const { thumbhash, thumbnail } = file ?? {};
  // Missing previews become empty strings and are filtered out. The array stays the same one until
  // either preview changes.
  const standIns = useMemo(
    () => [thumbhashDataUrl(thumbhash) ?? "", thumbnail ?? ""].filter(Boolean),
    [thumbhash, thumbnail],
  );
  const url = file?.url ?? standIn.video ?? (kind === "image" ? previewUrlOf(place, result) : "");
  const { src, isBroken, onError } = useSteadyAddress({
    item: file?.contentId ?? result.key,
    url,
    renew: file?.renew,
    isInView,
  });
  const model = useModelFile(
    kind === "model" && file
      ? { link: file.url, version: file.contentId, sizeBytes: file.sizeBytes }
      : undefined,
  );

  // A width or height of 0 falls back to the result's own as well, which ?? would not do.
  const width = file?.width || result.width;
  const height = file?.height || result.height;
  const media = (): ViewerMedia | undefined => {
    // A model is handed over as what useModelFile returns and not as an address, so the checks of
    // src below don't apply to it.
    if (kind === "model") return file && { kind, model };
    if (!src || isBroken) return undefined;
    const common = { item: result.key, src, alt: resultLabel(result), onError };
    if (kind === "image") return { ...common, kind, width, height, standIns, onLoad: () => setLoaded(src) };
    if (kind === "audio")
      return {
        ...common,
        kind: "sound",
        sound: { ...shown, workspaceId, revisionId: file?.revisionId || undefined },
      };
    const chapters = plan && chaptersOf(plan, result.path);
    // The draft's thumbnail is preferred to its full picture, and the small copy's poster comes
    // last.
    const still = poster.file?.thumbnail ?? poster.file?.url ?? standIn.poster;
    return { ...common, kind, poster: still, ...(chapters && { chapters }) };
  };
  // Without the first test, a result with an empty turnId would count as at work while no turn
  // goes on.
  const isAtWork = workingTurn !== "" && result.turnId === workingTurn;
  return {
    kind,
    file,
    media: media(),
    text: resultPlaceholderText(result, { kind, file: published, isBroken, isAtWork }),
    aspect: width && height ? width / height : undefined,
    /** A small copy shows while the file is uploaded. */
    isStandIn,
    isLoaded: kind !== "image" || src === loaded,
    isChanged: hasChanged(result, file),
  };
}

/** The addresses of the small copies that show while a video is uploaded. */
function useStandIn({ workspaceId, repositoryId }: ResultPlace, { stand, repositoryId: own }: TaskResult) {
  // An empty repository id on the result also falls back to the chat's. A missing copy stays
  // undefined.
  const shown = (copy: { readonly path: string; readonly revisionId: string } | undefined) =>
    copy && { ...copy, repositoryId: own || repositoryId, publishedAt: 1, newest: false };
  const video = usePublishedFile(workspaceId, shown(stand?.video));
  const poster = usePublishedFile(workspaceId, shown(stand?.poster));
  return { video: video.file?.url, poster: poster.file?.url };
}

import { Suspense, useEffect, useRef, useState } from "react";
import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { baseName } from "~/pages/files/client/path-names.ts";
import { aspectCss, aspectOf, chatAspect } from "~/pages/ui/media/aspect.ts";
import { MediaFailedGlyph } from "~/pages/ui/media-failed-glyph.tsx";
import { iconSize, ModelIcon } from "~/pages/ui/icons.tsx";
import { LazyModelView } from "~/pages/viewers/model3d/lazy-model-view.tsx";
import { useOutputMedia } from "./output-file.ts";
import type { OpenResult, TaskOutput } from "./output-kinds.ts";

interface ModelOutputTileProps {
  readonly workspaceId: string;
  readonly taskId: string;
  readonly repositoryId: string;
  readonly path: string;
  readonly output: TaskOutput;
  readonly stored: PresentedFile | undefined;
  /** A picture that the same task made, which stands for the model until it is there. */
  readonly poster: { readonly path: string; readonly stored: PresentedFile | undefined } | undefined;
  readonly onOpenResult: OpenResult | undefined;
}

/** A 3D model that turns by itself for as long as it is near to be seen. */
export function ModelOutputTile(props: ModelOutputTileProps) {
  const { workspaceId, taskId, repositoryId, path, output, stored, poster, onOpenResult } = props;
  const tile = useRef<HTMLButtonElement>(null);
  const isNear = useIsNear(tile);
  const { state, url } = useOutputMedia(workspaceId, repositoryId, path, stored);
  const still = useOutputMedia(workspaceId, repositoryId, poster?.path ?? "", poster?.stored);
  const { imageWidth, imageHeight } = still.entry?.content ?? {};
  const aspect = imageWidth ? chatAspect(aspectOf(imageWidth, imageHeight)) : "1:1";
  const title = output.title || baseName(path);
  const kind = /\b3d\b/i.test(title) ? "" : ", 3D model";
  const picture = still.thumbnail ?? still.url;
  return (
    <button
      ref={tile}
      type="button"
      aria-label={`Open ${title}${kind}`}
      disabled={!onOpenResult}
      onClick={({ currentTarget }) => onOpenResult?.(taskId, output.path, currentTarget)}
      style={{ aspectRatio: aspectCss(aspect) }}
      className="relative grid place-items-center overflow-hidden rounded-2xl bg-fill text-fg-tertiary"
    >
      {state === "missing" ? <MediaFailedGlyph /> : <ModelIcon size={iconSize.art} strokeWidth={1.25} />}
      {isNear && state === "ready" && url && (
        <Suspense>
          <LazyModelView
            src={url}
            poster={picture}
            active
            preview
            onStatus={() => undefined}
            className="absolute inset-0"
          />
        </Suspense>
      )}
      <ModelIcon size={iconSize.md} className="absolute top-2 right-2" />
    </button>
  );
}

/** Whether an element is in view, or close to it. */
function useIsNear(element: { readonly current: Element | null }): boolean {
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    const sight = new IntersectionObserver((entries) => setNear(entries.at(-1)!.isIntersecting), {
      scrollMargin: "200px",
    });
    if (element.current) sight.observe(element.current);
    return () => sight.disconnect();
  }, [element]);
  return isNear;
}

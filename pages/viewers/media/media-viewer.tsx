import { type HTMLAttributes, type ReactNode, useId, useRef, useState } from "react";
import { useFullscreenElement } from "~/pages/ui/use-fullscreen-element.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { useDebouncedValue } from "~/pages/ui/hooks.ts";
import { MediaPlayer, type MediaPlayerHandle } from "../players/media-player.tsx";
import { PictureToolbar } from "./picture-toolbar.tsx";
import { PictureView } from "./picture-view.tsx";
import { usePictureZoom } from "./use-picture-zoom.ts";
import { useViewerKeys } from "./use-viewer-keys.ts";
import type { ViewerMedia } from "./viewer-media.ts";

interface MediaViewerProps {
  /** What is looked at, in words. */
  readonly label: string;
  /** Absent while it isn't known where the medium lies. */
  readonly media: ViewerMedia | undefined;
  /** Shows until there is something of the medium to see. */
  readonly placeholder?: ReactNode;
  /** Goes to the file before or after. */
  readonly onStep?: ((direction: 1 | -1) => void) | undefined;
  /** It is a quick look, which Space closes. */
  readonly peek?: boolean | undefined;
  /** Lets the person drag the file out, wherever a drag doesn't move the picture. */
  readonly drag?: Pick<HTMLAttributes<HTMLElement>, "draggable" | "onDragStart"> | undefined;
}

const settledMs = 500;
const keyHelp = {
  player:
    "Space plays and pauses, M mutes. The arrow keys go back or forward a second, five with Shift, and comma and period a frame.",
  image:
    "Plus and minus zoom, 1 fits, 0 shows 100%, arrow keys pan a zoomed image or go to the previous or next result.",
} as const;

/** Shows one picture, video or sound as large as there is room. */
export function MediaViewer({ label, media, placeholder, onStep, peek = false, drag }: MediaViewerProps) {
  const root = useRef<HTMLDivElement>(null);
  const player = useRef<MediaPlayerHandle>(null);
  const [stage, setStage] = useState<HTMLElement | null>(null);
  const [controls, setControls] = useState<HTMLElement | null>(null);
  const helpId = useId();
  const image = media?.kind === "image" ? media : undefined;
  const sound = media?.kind === "video" ? media.sound : undefined;
  const pictureZoom = usePictureZoom(image);
  const { picture, look, zoom, view, pan, change } = pictureZoom;
  const isFull = useFullscreenElement(stage);
  const settledPercent = useDebouncedValue(view.percent, settledMs);
  useViewerKeys({ root, stage, media, player, zoom, onZoom: change, onStep, isPeek: peek });

  const toolbar = image && <PictureToolbar {...pictureZoom} stage={stage} isFull={isFull} />;
  return (
    <div ref={root} className="flex size-full min-h-0 flex-col">
      <section
        ref={setStage}
        {...(!sound && !view.pannable && drag)}
        role="application"
        aria-label={label}
        aria-roledescription={image ? "image viewer" : sound ? "audio player" : "video player"}
        aria-describedby={helpId}
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- its keys work while it has the focus
        tabIndex={media ? 0 : undefined}
        data-backdrop={image && look.background}
        data-loading={(image && picture?.src !== image.src) || undefined}
        className="relative grid min-h-0 flex-1 place-items-center overflow-hidden"
      >
        {image && <PictureView pan={pan} picture={picture} alt={image.alt} look={look} />}
        {media?.kind === "video" && (
          <div className={cn("grid size-full place-items-center", sound && "max-w-160 p-4")}>
            <MediaPlayer
              key={media.src}
              ref={player}
              src={media.src}
              poster={media.poster}
              chapters={media.chapters}
              sound={sound}
              opened
              onError={media.onError}
              controls={controls}
            />
          </div>
        )}
        {(!media || (image && !picture)) && placeholder}
        {isFull && toolbar}
      </section>
      <p id={helpId} hidden>
        {image ? keyHelp.image : keyHelp.player}
      </p>
      {onStep && <output className="sr-only">{label}</output>}
      <output className="sr-only">
        {picture?.standIn === undefined && picture ? `${settledPercent}%` : ""}
      </output>
      {!isFull && toolbar}
      <div ref={setControls} className="empty:hidden" />
    </div>
  );
}

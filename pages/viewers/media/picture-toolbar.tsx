import type { Ref } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { ZoomInIcon, ZoomOutIcon } from "~/pages/ui/icons.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import { FullscreenButton } from "../players/fullscreen-button.tsx";
import type { ZoomState } from "../zoom/zoom-pan.ts";
import type { PictureLook } from "./picture-look.ts";
import { ViewOptionsMenu } from "./view-options-menu.tsx";

interface PictureToolbarProps {
  readonly view: ZoomState;
  /** There is something of the picture to see. */
  readonly isReady: boolean;
  readonly percent: Ref<HTMLButtonElement>;
  readonly stage: HTMLElement | null;
  readonly look: PictureLook;
  readonly onLook: (change: Partial<PictureLook>) => void;
  readonly onZoom: (action: "in" | "out" | "fit") => void;
  /** Where its menus open. */
  readonly container: HTMLElement | undefined;
}

export function PictureToolbar(props: PictureToolbarProps) {
  const { view, isReady, percent, stage, look, onLook, onZoom, container } = props;
  return (
    <div role="toolbar" aria-label="Image" data-overlay="" className="flex items-center gap-0.5">
      <IconButton
        label="Zoom out"
        shortcut="viewer.zoomOut"
        disabled={!isReady || view.min}
        onClick={() => onZoom("out")}
      >
        <ZoomOutIcon />
      </IconButton>
      <Tooltip label="Fit" shortcut="viewer.fit">
        <Button
          ref={percent}
          variant="ghost"
          size="sm"
          aria-label={`Zoom ${view.percent}%, fit`}
          disabled={!isReady}
          focusableWhenDisabled
          onClick={() => onZoom("fit")}
          className="min-w-15 px-2 tabular-nums"
        >
          {view.percent}%
        </Button>
      </Tooltip>
      <IconButton
        label="Zoom in"
        shortcut="viewer.zoomIn"
        disabled={!isReady || view.max}
        onClick={() => onZoom("in")}
      >
        <ZoomInIcon />
      </IconButton>
      <ViewOptionsMenu look={look} onLook={onLook} container={container} />
      <FullscreenButton stage={stage} />
    </div>
  );
}

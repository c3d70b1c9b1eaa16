/*
 * Shows the zoom buttons, the view options and the full-screen button for a picture. It holds no
 * zoom state of its own: the values come in as props, and clicks go back through the same zoom
 * hook's functions. The stage from the context decides whether the bar lies in the layout or
 * floats, and is also what the idle watch and the full-screen button work on.
 */
import { use, useEffect } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { ZoomInIcon, ZoomOutIcon } from "~/pages/ui/icons.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import { FullscreenButton } from "../players/fullscreen-button.tsx";
import { followIdle } from "../players/idle-controls.ts";
import { StageContext } from "../stage/stage-content.ts";
import type { usePictureZoom } from "./use-picture-zoom.ts";
import { ViewOptionsMenu } from "./view-options-menu.tsx";

/**
 * Taken from what the hook returns, so a change of its types shows up here when types are checked.
 */
interface PictureToolbarProps extends Pick<
  ReturnType<typeof usePictureZoom>,
  "picture" | "look" | "changeLook" | "view" | "percent" | "change"
> {}

/**
 * In milliseconds; handed to the idle watch.
 */
const idleMs = 1500;

export function PictureToolbar(props: PictureToolbarProps) {
  const { picture, look, changeLook, view, percent, change } = props;
  // On a stage that fills the screen, the toolbar floats.
  const { stage, isFull } = use(StageContext);
  // Without a picture there is nothing to zoom, so the three zoom buttons are disabled; the view
  // options and full screen stay usable.
  const isReady = picture !== undefined;
  // Idleness is followed only in full screen. The returned stop function is the effect's cleanup,
  // so the watch ends on leaving full screen, on a new stage and on unmount. Hover, visible focus
  // or an open popup keeps the bar in sight even when idle.
  useEffect(() => {
    if (!stage || !isFull) return undefined;
    return followIdle(stage, stage, idleMs).stop;
  }, [stage, isFull]);
  return (
    <div
      role="toolbar"
      aria-label="Image"
      data-overlay=""
      className={cn(
        "flex shrink-0 items-center justify-center gap-0.5 p-2",
        isFull &&
          "absolute bottom-4 left-1/2 z-10 -translate-x-1/2 rounded-xl bg-overlay p-1 shadow-ui-overlay transition-opacity in-data-idle:not-hover:not-has-focus-visible:not-has-data-popup-open:opacity-0",
      )}
    >
      <IconButton
        label="Zoom out"
        shortcut="viewer.zoomOut"
        disabled={!isReady || view.min}
        onClick={() => change("out")}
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
          onClick={() => change("fit")}
          className="min-w-15 px-2 tabular-nums"
        >
          {view.percent}%
        </Button>
      </Tooltip>
      <IconButton
        label="Zoom in"
        shortcut="viewer.zoomIn"
        disabled={!isReady || view.max}
        onClick={() => change("in")}
      >
        <ZoomInIcon />
      </IconButton>
      <ViewOptionsMenu
        look={look}
        onLook={changeLook}
        container={isFull ? (stage ?? undefined) : undefined}
      />
      <FullscreenButton stage={stage} />
    </div>
  );
}

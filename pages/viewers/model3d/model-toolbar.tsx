import type { RefObject } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { RotateLeftIcon, RotateRightIcon, ZoomInIcon, ZoomOutIcon } from "~/pages/ui/icons.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import type { ModelViewHandle } from "./model-view.tsx";

interface ModelToolbarProps {
  readonly view: RefObject<ModelViewHandle | null>;
  readonly isReady: boolean;
  readonly onReset: () => void;
}

const turnDegrees = 45;

export function ModelToolbar({ view, isReady, onReset }: ModelToolbarProps) {
  const disabled = !isReady;
  return (
    <div
      role="toolbar"
      aria-label="Zoom"
      data-overlay=""
      className="flex shrink-0 items-center justify-center gap-0.5 p-2"
    >
      <IconButton
        label="Zoom out"
        shortcut="viewer.zoomOut"
        disabled={disabled}
        onClick={() => view.current?.zoomOut()}
      >
        <ZoomOutIcon />
      </IconButton>
      <Tooltip label="Back to the Blender camera" shortcut="viewer.fit">
        <Button variant="ghost" size="sm" disabled={disabled} focusableWhenDisabled onClick={onReset}>
          Reset view
        </Button>
      </Tooltip>
      <IconButton
        label="Zoom in"
        shortcut="viewer.zoomIn"
        disabled={disabled}
        onClick={() => view.current?.zoomIn()}
      >
        <ZoomInIcon />
      </IconButton>
      <IconButton
        label="Turn left"
        shortcut="viewer.left"
        disabled={disabled}
        onClick={() => view.current?.rotate(-turnDegrees)}
      >
        <RotateLeftIcon />
      </IconButton>
      <IconButton
        label="Turn right"
        shortcut="viewer.right"
        disabled={disabled}
        onClick={() => view.current?.rotate(turnDegrees)}
      >
        <RotateRightIcon />
      </IconButton>
    </div>
  );
}

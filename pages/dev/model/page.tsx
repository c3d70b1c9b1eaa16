/*
 * Loads a 3D model from the address in the page's search parameters and drives it from a toolbar.
 * Camera buttons call the viewer directly through a ref, pausing goes down as a prop, and the
 * viewer reports its status back up for the output element to show. Without a src the toolbar
 * stands alone.
 */
import { getRouteApi } from "@tanstack/react-router";
import { useRef, useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { LazyModelView } from "~/pages/viewers/model3d/lazy-model-view.tsx";
import type { ModelStatus } from "~/pages/viewers/model3d/model-status.ts";
import type { ModelViewHandle } from "~/pages/viewers/model3d/model-view.tsx";

/**
 * Reaches the route by its id, which spares an import of the route's own module and the import
 * cycle that could bring.
 */
const route = getRouteApi("/dev/model");

/**
 * Opposite buttons pass the same amount with opposite signs, so -45 and then 45 cancel out. Labels
 * double as React keys and must differ.
 */
const moves: readonly (readonly [label: string, move: (view: ModelViewHandle) => void])[] = [
  ["Zoom out", (view) => view.zoomOut()],
  ["Zoom in", (view) => view.zoomIn()],
  ["Turn left", (view) => view.rotate(-45)],
  ["Turn right", (view) => view.rotate(45)],
  ["Tilt up", (view) => view.tilt(-15)],
  ["Tilt down", (view) => view.tilt(15)],
  ["Reset view", (view) => view.reset()],
];

/** Opens the GLB file of any address. */
export function DevModelPage() {
  const { src, poster } = route.useSearch();
  // Null until the lazily loaded viewer has mounted, so the buttons check it before each move and
  // do nothing until then.
  const view = useRef<ModelViewHandle>(null);
  // Each report replaces the whole object, so an old detail never lingers beside a new status.
  // With no detail the output reads just "loading".
  const [{ status, detail }, setStatus] = useState<{
    readonly status: ModelStatus;
    readonly detail?: string;
  }>({
    status: "loading",
  });
  const [isActive, setActive] = useState(true);
  return (
    <main className="flex h-dvh flex-col gap-4 bg-canvas p-4 text-fg">
      <div className="flex flex-wrap items-center gap-2">
        {moves.map(([label, move]) => (
          <Button
            key={label}
            variant="secondary"
            size="sm"
            onClick={() => view.current && move(view.current)}
          >
            {label}
          </Button>
        ))}
        <Button variant="secondary" size="sm" onClick={() => setActive(!isActive)}>
          {isActive ? "Pause" : "Resume"}
        </Button>
        <output data-status={status} className="text-meta">
          {[status, detail].filter(Boolean).join(": ")}
        </output>
      </div>
      {src && (
        <div className="min-h-0 flex-1 overflow-hidden rounded-xl bg-fill">
          <LazyModelView
            ref={view}
            src={src}
            poster={poster}
            active={isActive}
            onStatus={(next, text) => setStatus({ status: next, ...(text && { detail: text }) })}
          />
        </div>
      )}
    </main>
  );
}

import { useRef, useState } from "react";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { ErrorIcon } from "~/pages/ui/icons.tsx";
import type { StageContent, StagePress } from "../stage/stage-content.ts";
import { LazyModelView } from "./lazy-model-view.tsx";
import type { ModelStatus } from "./model-status.ts";
import { ModelToolbar } from "./model-toolbar.tsx";
import type { ModelViewHandle } from "./model-view.tsx";
import type { ModelFile } from "./use-model-file.ts";

interface ShownStatus {
  readonly status: ModelStatus;
  readonly detail?: string | undefined;
}

const turnDegrees = 15;

/**
 * A 3D model on the stage. The view stays when something else is looked at, so that all models share one drawing
 * context: browsers have few of them.
 */
export function useModelStage(model: ModelFile | undefined, isActive: boolean) {
  const view = useRef<ModelViewHandle>(null);
  const [kept, setKept] = useState<Blob>();
  const [drawn, setDrawn] = useState<ShownStatus & { readonly src?: Blob | undefined }>({
    status: "loading",
  });
  const [reloads, setReloads] = useState(0);
  const [resets, setResets] = useState(0);
  const bytes = model?.bytes;
  if (bytes && bytes !== kept) setKept(bytes);
  const { status, detail } = statusOf(model, drawn);
  const isReady = status === "ready";

  function reset(): void {
    view.current?.reset();
    setResets(resets + 1);
  }
  function keyOf({ command, isOnStage }: StagePress): (() => void) | undefined {
    if (!isReady) return undefined;
    switch (command) {
      case "viewer.zoomIn":
        return () => view.current?.zoomIn();
      case "viewer.zoomOut":
        return () => view.current?.zoomOut();
      case "viewer.fit":
        return reset;
      default:
        break;
    }
    if (!isOnStage) return undefined;
    switch (command) {
      case "viewer.left":
        return () => view.current?.rotate(-turnDegrees);
      case "viewer.right":
        return () => view.current?.rotate(turnDegrees);
      case "viewer.up":
        return () => view.current?.tilt(turnDegrees);
      case "viewer.down":
        return () => view.current?.tilt(-turnDegrees);
      default:
        return undefined;
    }
  }
  const content: StageContent = {
    role: "3D viewer",
    help: "Drag to turn the model. Plus and minus zoom, 1 resets the view, arrow keys turn it.",
    keyOf,
    toolbar: (isReady || status === "loading") && (
      <ModelToolbar view={view} isReady={isReady} onReset={reset} />
    ),
    // With a key, the words are a new element each time, and screen readers say them again.
    said: resets > 0 && <span key={resets}>View reset</span>,
  };
  return {
    content,
    isLoading: model !== undefined && status === "loading",
    view: (
      <>
        {kept && (
          <LazyModelView
            key={reloads}
            ref={view}
            src={kept}
            active={isActive && bytes !== undefined}
            onStatus={(next, text) => setDrawn({ src: kept, status: next, detail: text })}
            className={cn("absolute inset-0", !bytes && "invisible")}
          />
        )}
        {model && status === "loading" && (
          <output className="pointer-events-none absolute inset-0 grid place-content-center justify-items-center gap-2 text-sm text-fg-secondary">
            <Spinner />
            Loading 3D model
            <span className="h-4 text-meta tabular-nums">{detail}</span>
          </output>
        )}
        {model && status === "error" && (
          <div className="absolute inset-0 grid place-content-center justify-items-center gap-3 p-6 text-center">
            <ErrorIcon aria-hidden className="size-5 text-fg-tertiary" />
            <div role="alert">
              <p className="text-row-title">Couldn’t show this 3D model</p>
              <p className="text-meta">{detail}</p>
            </div>
            <Button
              variant="soft"
              size="sm"
              onClick={() => {
                if (!bytes) return model.retry();
                setDrawn({ status: "loading" });
                return setReloads(reloads + 1);
              }}
            >
              {bytes ? "Reload 3D" : "Try again"}
            </Button>
          </div>
        )}
      </>
    ),
  };
}

/** Until the bytes are there, the download tells how it stands; then the view that draws them. */
function statusOf(
  model: ModelFile | undefined,
  drawn: ShownStatus & { readonly src?: Blob | undefined },
): ShownStatus {
  const { bytes, progress = 0, failure } = model ?? {};
  if (bytes) return drawn.src === bytes ? drawn : { status: "loading" };
  if (failure) return { status: "error", detail: failure };
  return { status: "loading", detail: progress > 0 ? `${Math.round(progress * 100)}%` : undefined };
}

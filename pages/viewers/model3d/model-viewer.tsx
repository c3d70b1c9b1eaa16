import { type RefObject, Suspense, useId, useRef, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { ErrorIcon } from "~/pages/ui/icons.tsx";
import { LazyModelView } from "./lazy-model-view.tsx";
import type { ModelStatus } from "./model-status.ts";
import { ModelToolbar } from "./model-toolbar.tsx";
import type { ModelViewHandle } from "./model-view.tsx";
import type { ModelFile } from "./use-model-file.ts";

interface ModelViewerProps {
  readonly label: string;
  readonly model: ModelFile;
  /** In a quick look, keys work wherever the focus is. */
  readonly isPeek?: boolean | undefined;
}

interface ShownStatus {
  readonly status: ModelStatus;
  readonly detail?: string | undefined;
}

const turnDegrees = 15;

/** A 3D model to look at large, with the tools and keys that move it. */
export function ModelViewer({ label, model, isPeek = false }: ModelViewerProps) {
  const { bytes, progress, failure, retry } = model;
  const stage = useRef<HTMLElement>(null);
  const root = useRef<HTMLDivElement>(null);
  const view = useRef<ModelViewHandle>(null);
  const helpId = useId();
  const [shown, setShown] = useState<ShownStatus>({ status: "loading" });
  const [reloads, setReloads] = useState(0);
  const [resets, setResets] = useState(0);
  const percent = progress > 0 ? `${Math.round(progress * 100)}%` : undefined;
  const { status, detail }: ShownStatus = bytes
    ? shown
    : failure
      ? { status: "error", detail: failure }
      : { status: "loading", detail: percent };
  const isReady = status === "ready";
  const reset = () => {
    view.current?.reset();
    setResets(resets + 1);
  };
  useModelKeys({ root, stage, view, isReady, reset, isPeek });
  return (
    <div ref={root} className="flex size-full min-h-0 flex-col">
      <section
        ref={stage}
        role="application"
        aria-label={label}
        aria-roledescription="3D viewer"
        aria-describedby={helpId}
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- its keys work while it has the focus
        tabIndex={0}
        data-loading={status === "loading" || undefined}
        className="relative min-h-0 flex-1"
      >
        {bytes && (
          <Suspense>
            <LazyModelView
              key={reloads}
              ref={view}
              src={bytes}
              active
              onStatus={(next, text) => setShown({ status: next, detail: text })}
            />
          </Suspense>
        )}
        {status === "loading" && (
          <output className="pointer-events-none absolute inset-0 grid place-content-center justify-items-center gap-2 text-sm text-fg-secondary">
            <Spinner />
            Loading 3D model
            <span className="h-4 text-meta tabular-nums">{detail}</span>
          </output>
        )}
        {status === "error" && (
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
                if (!bytes) return retry();
                setShown({ status: "loading" });
                return setReloads(reloads + 1);
              }}
            >
              {bytes ? "Reload 3D" : "Try again"}
            </Button>
          </div>
        )}
      </section>
      <p id={helpId} hidden>
        Drag to turn the model. Plus and minus zoom, 1 resets the view, arrow keys turn it.
      </p>
      {/* Said anew each time. */}
      <output key={resets} className="sr-only">
        {resets > 0 && "View reset"}
      </output>
      {(isReady || status === "loading") && <ModelToolbar view={view} isReady={isReady} onReset={reset} />}
    </div>
  );
}

interface ModelKeys {
  readonly root: RefObject<HTMLElement | null>;
  readonly stage: RefObject<HTMLElement | null>;
  readonly view: RefObject<ModelViewHandle | null>;
  readonly isReady: boolean;
  readonly reset: () => void;
  readonly isPeek: boolean;
}

function useModelKeys({ root, stage, view, isReady, reset, isPeek }: ModelKeys): void {
  const whenReady = (run: () => void) => ({ when: () => isReady, run });
  const onStage = (run: () => void) => ({
    when: () => isReady && document.activeElement === stage.current,
    run,
  });
  useShortcuts(
    "viewer",
    root,
    {
      "viewer.zoomIn": whenReady(() => view.current?.zoomIn()),
      "viewer.zoomOut": whenReady(() => view.current?.zoomOut()),
      "viewer.fit": whenReady(reset),
      "viewer.left": onStage(() => view.current?.rotate(-turnDegrees)),
      "viewer.right": onStage(() => view.current?.rotate(turnDegrees)),
      "viewer.up": onStage(() => view.current?.tilt(turnDegrees)),
      "viewer.down": onStage(() => view.current?.tilt(-turnDegrees)),
    },
    { layer: isPeek },
  );
}

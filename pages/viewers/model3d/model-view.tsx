import { type Ref, useCallback, useEffect, useImperativeHandle, useRef, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { useMediaQuery } from "~/pages/ui/hooks.ts";
import { holdGraphicsCard } from "./graphics-card.ts";
import { modelErrorStatus, type ModelStatus, type ReportModelStatus } from "./model-status.ts";
import { type ModelSource, ModelViewerEngine } from "./model-viewer-engine.ts";
import type { ModelViewpoint } from "./view-motion.ts";

export interface ModelViewHandle {
  readonly zoomIn: () => void;
  readonly zoomOut: () => void;
  readonly reset: () => void;
  readonly rotate: (degrees: number) => void;
  readonly tilt: (degrees: number) => void;
}

interface ModelViewProps {
  /** A GLB file or its address. */
  readonly src: ModelSource;
  /** A still that shows until the model is there. */
  readonly poster?: string | undefined;
  readonly active: boolean;
  readonly onStatus: ReportModelStatus;
  /** Hears the shape of what the file's own camera sees. */
  readonly onShape?: ((aspect: number) => void) | undefined;
  /** Turns by itself and takes no pointer. */
  readonly preview?: boolean;
  readonly className?: string | undefined;
  readonly ref?: Ref<ModelViewHandle>;
}

const zoomStep = 1.25;

/** One 3D model, to turn, tilt, zoom and pan. */
export default function ModelView(props: ModelViewProps) {
  const [{ generation, restored }, setStart] = useState<{
    readonly generation: number;
    readonly restored?: SeenModel | undefined;
  }>({ generation: 0 });
  return (
    <ModelStage
      key={`${generation} ${props.preview ?? false}`}
      {...props}
      restored={restored}
      onRestore={(seen) => setStart({ generation: generation + 1, restored: seen })}
    />
  );
}

interface SeenModel {
  readonly src: ModelSource;
  readonly view: ModelViewpoint;
}

interface ModelStageProps extends ModelViewProps {
  /** How the model was last seen by an engine that lost the graphics card. */
  readonly restored: SeenModel | undefined;
  readonly onRestore: (seen: SeenModel | undefined) => void;
}

/** The life of one engine. */
function ModelStage(props: ModelStageProps) {
  const { src, poster, active, preview = false, className, ref } = props;
  const [engine, setEngine] = useState<ModelViewerEngine>();
  const [shown, setShown] = useState<{ readonly status: ModelStatus; readonly detail?: string | undefined }>({
    status: "loading",
  });
  const isCoarse = useMediaQuery("(pointer: coarse)");
  const live = useRef(props);
  useEffect(() => {
    live.current = props;
  });

  const report = useCallback<ReportModelStatus>((status, detail) => {
    setShown({ status, detail });
    live.current.onStatus(status, detail);
  }, []);
  const restore = () => {
    const view = engine?.viewpoint;
    props.onRestore(view && { src, view });
  };
  const restoreNow = useRef(restore);
  useEffect(() => {
    restoreNow.current = restore;
  });

  const openEngine = useCallback(
    (container: HTMLDivElement) => {
      const leaving = new AbortController();
      const { signal } = leaving;
      holdGraphicsCard(() => {
        if (signal.aborted) return;
        const own = new ModelViewerEngine({
          container,
          canvasClass: "absolute inset-0 size-full",
          isPreview: preview,
          report,
          onRestore: () => restoreNow.current(),
        });
        signal.addEventListener("abort", () => own.dispose());
        setEngine(own);
      }).catch(() => report("unsupported", "3D isn't available in this browser."));
      return () => leaving.abort();
    },
    [preview, report],
  );

  useEffect(() => {
    if (!engine) return undefined;
    const loading = new AbortController();
    const { restored } = live.current;
    engine
      .load(src, loading.signal, restored?.src === src ? restored.view : undefined)
      .then((aspect) => aspect && live.current.onShape?.(aspect))
      .catch((error: unknown) => report(...modelErrorStatus(error)));
    return () => loading.abort();
  }, [engine, report, src]);

  useEffect(() => engine?.setActive(active), [engine, active]);

  useImperativeHandle(
    ref,
    () => ({
      zoomIn: () => engine?.zoom(zoomStep),
      zoomOut: () => engine?.zoom(1 / zoomStep),
      reset: () => engine?.reset(),
      rotate: (degrees) => engine?.rotate(degrees),
      tilt: (degrees) => engine?.tilt(degrees),
    }),
    [engine],
  );

  const isReady = shown.status === "ready";
  return (
    <div className={cn("relative size-full overflow-hidden", className)}>
      <div
        ref={openEngine}
        className={cn(
          "absolute inset-0 transition-opacity duration-slow",
          preview ? "pointer-events-none" : "cursor-grab active:cursor-grabbing",
          !isReady && "opacity-0",
        )}
      />
      {poster && (
        <img
          src={poster}
          alt=""
          draggable={false}
          className={cn(
            "pointer-events-none absolute inset-0 size-full object-contain transition-opacity duration-slow",
            isReady && "opacity-0",
          )}
        />
      )}
      {!preview && shown.status === "paused" && (
        <button
          type="button"
          aria-label="Restore the 3D view"
          onClick={restore}
          className="absolute inset-0 grid place-items-center text-sm text-fg-secondary"
        >
          {isCoarse ? "Tap" : "Click"} to restore 3D
        </button>
      )}
      {!preview && shown.status === "unsupported" && (
        <p
          role="note"
          className="absolute inset-0 grid place-content-center p-6 text-center text-sm text-fg-secondary"
        >
          {shown.detail}
        </p>
      )}
    </div>
  );
}

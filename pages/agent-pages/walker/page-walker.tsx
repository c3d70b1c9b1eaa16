import { useEffect, useRef } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import type { PageEdge } from "./page-edge.ts";
import { runWalker, type RunningWalker } from "./run-walker.ts";
import type { WalkMode } from "./walk.ts";

interface PageWalkerProps {
  /** Nothing while nobody walks. */
  readonly mode: WalkMode | undefined;
  readonly edge: PageEdge;
}

/** Somebody walks along the end of the page for as long as the agent makes it. */
export function PageWalker({ mode, edge }: PageWalkerProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const walker = useRef<RunningWalker>(undefined);
  useEffect(() => {
    walker.current = runWalker(canvas.current!, edge);
    return () => walker.current?.stop();
  }, [edge]);
  useEffect(() => {
    if (mode) walker.current?.show(mode);
  }, [mode]);
  return (
    <canvas
      ref={canvas}
      aria-hidden
      className={cn(
        "pointer-events-none absolute inset-0 size-full bg-transparent fill-panel text-fg",
        "transition-opacity duration-slow",
        (mode === undefined || mode === "done") && "opacity-0",
        // It hops first.
        mode === "done" && "delay-700",
      )}
    />
  );
}

import { type ReactNode, type RefObject, useLayoutEffect, useRef } from "react";
import { cardVariants } from "./card-variants.ts";
import { cn } from "./class-names.ts";

interface SkeletonProps {
  readonly label?: string;
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

/** The outline of what is loading. A load that ends within 200 ms never shows it. */
export function Skeleton({ label, className, children }: SkeletonProps) {
  const region = useRef<HTMLDivElement>(null);
  useSameWait(region, label);
  return (
    <div
      ref={region}
      role={label === undefined ? undefined : "status"}
      aria-hidden={label === undefined || undefined}
      className={cn("skeleton", className)}
    >
      {label !== undefined && <span className="sr-only">{label}</span>}
      {children}
    </div>
  );
}

const takeOverMs = 100;
let lastWait = { label: "", beganMs: 0, endedMs: 0 };

/** An outline that takes over from another of its name goes on where that one was: for the person it is one wait. */
function useSameWait(region: RefObject<HTMLElement | null>, label = ""): void {
  useLayoutEffect(() => {
    const nowMs = performance.now();
    const goesOn = label !== "" && label === lastWait.label && nowMs - lastWait.endedMs < takeOverMs;
    const beganMs = goesOn ? lastWait.beganMs : nowMs;
    if (goesOn)
      for (const animation of region.current?.getAnimations({ subtree: true }) ?? [])
        animation.currentTime = nowMs - beganMs;
    return () => {
      lastWait = { label, beganMs, endedMs: performance.now() };
    };
  }, [region, label]);
}

const shapes = {
  line: "h-3 rounded-full",
  block: "rounded-2xl",
  tile: "aspect-square rounded-lg",
  title: "h-7 w-48 max-w-full rounded-lg",
  bubble: "rounded-2xl",
  icon: "size-4 shrink-0 rounded-sm",
};

interface SkeletonShapeProps {
  readonly shape?: keyof typeof shapes;
  readonly className?: string | undefined;
}

export function SkeletonShape({ shape = "line", className }: SkeletonShapeProps) {
  return <div aria-hidden className={cn("shimmer bg-fill", shapes[shape], className)} />;
}

const rowWidths = ["w-3/4", "w-1/2", "w-2/3", "w-2/5", "w-3/5", "w-4/5"];
const textWidths = ["w-1/3", "w-full", "w-11/12", "w-4/5", "w-full", "w-2/3"];
const cycled = (widths: readonly string[], index: number) => widths[index % widths.length];
const indexes = (count: number) => Array.from({ length: count }, (_, index) => index);

interface SkeletonRowsProps {
  readonly count: number;
  readonly size?: "panel" | "card";
  readonly className?: string | undefined;
}

export function SkeletonRows({ count, size = "panel", className }: SkeletonRowsProps) {
  return (
    <div aria-hidden className={className}>
      {indexes(count).map((index) =>
        size === "panel" ? (
          <div key={index} className="flex h-8 items-center gap-2 px-2">
            <SkeletonShape shape="icon" />
            <SkeletonShape className={cycled(rowWidths, index)} />
          </div>
        ) : (
          <div
            key={index}
            className="flex h-18 flex-col justify-center gap-3 border-b border-line-subtle px-4 last:border-b-0"
          >
            <SkeletonShape className="w-40 max-w-1/2" />
            <SkeletonShape className="h-2 w-64 max-w-3/4" />
          </div>
        ),
      )}
    </div>
  );
}

interface SkeletonCardListProps {
  readonly label: string;
  readonly rows: number;
  readonly className?: string | undefined;
}

export function SkeletonCardList({ label, rows, className }: SkeletonCardListProps) {
  return (
    <Skeleton label={label} className={className}>
      <div className={cardVariants({ surface: "flat", padding: "none" })}>
        <SkeletonRows count={rows} size="card" />
      </div>
    </Skeleton>
  );
}

/** Stands for a count that isn't known yet, on the line of its label. */
export function SkeletonInline() {
  return <span aria-hidden className="shimmer inline-block h-2 w-3 rounded-full bg-fill align-middle" />;
}

export function SkeletonText({ lines }: { readonly lines: number }) {
  return (
    <div aria-hidden className="flex flex-col gap-4 pt-2">
      {indexes(lines).map((index) => (
        <SkeletonShape key={index} className={cycled(textWidths, index)} />
      ))}
    </div>
  );
}

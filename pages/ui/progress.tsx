import { Progress } from "@base-ui/react/progress";
import type { CSSProperties } from "react";
import { cn } from "./class-names.ts";
import { Spoken } from "./spoken.tsx";

interface ProgressBarProps {
  /** From 0 to 100; without one the work only shows that it goes on. */
  readonly value?: number | undefined;
  readonly variant?: "bar" | "ring";
  readonly label?: string | undefined;
  readonly className?: string | undefined;
}

export function ProgressBar({ value, variant = "bar", label, className }: ProgressBarProps) {
  return (
    <Progress.Root
      aria-label={label}
      value={value ?? null}
      style={{ "--value": `${value ?? 0}%` } as CSSProperties}
      className={cn(
        variant === "ring"
          ? "size-3.5 shrink-0 rounded-full bg-[conic-gradient(var(--ui-accent)_var(--value),var(--ui-fill-strong)_0)] mask-[radial-gradient(transparent_4px,#000_4.5px)] transition-[--value] duration-slow"
          : "h-1 w-full overflow-hidden rounded-full bg-fill-strong",
        variant === "bar" && value === undefined && "shimmer",
        className,
      )}
    >
      {variant === "bar" && value !== undefined && (
        <div className="h-full translate-x-[calc(var(--value)-100%)] rounded-full bg-accent transition-[translate] duration-slow ease-linear" />
      )}
    </Progress.Root>
  );
}

export type StepDotState = "current" | "done" | "working" | "next";

interface StepDotsProps {
  readonly steps: readonly StepDotState[];
  readonly className?: string;
}

/** Where somebody is on a short way: "Step 2 of 4". */
export function StepDots({ steps, className }: StepDotsProps) {
  const current = steps.indexOf("current");
  return (
    <div className={cn("flex items-center gap-2", className)}>
      <span aria-hidden className="flex gap-1">
        {steps.map((step, index) => (
          <span
            // oxlint-disable-next-line react/no-array-index-key -- a step is its place
            key={index}
            className={cn(
              "h-1.5 rounded-full transition-[width,background-color] duration-base",
              step === "current" ? "w-4" : "w-1.5",
              dotColors[step],
            )}
          />
        ))}
      </span>
      <span className={cn("text-meta tabular-nums", current < 0 && "invisible")}>
        Step {current + 1} of {steps.length}
      </span>
    </div>
  );
}

const dotColors: Readonly<Record<StepDotState, string>> = {
  current: "bg-accent",
  done: "bg-accent",
  working: "bg-accent/40",
  next: "bg-fill-strong",
};

interface TriadLoaderProps {
  readonly label?: string | undefined;
  readonly className?: string | undefined;
}

/** Three dots that part and meet again. */
export function TriadLoader({ label, className }: TriadLoaderProps) {
  return (
    <Spoken label={label}>
      <span
        aria-hidden
        className={cn(
          "relative inline-block size-4 shrink-0 align-middle",
          "animate-[triad-spin_var(--duration-loop)_infinite]",
          className,
        )}
      >
        {["rotate-0", "rotate-120", "rotate-240"].map((turn) => (
          <span key={turn} className={cn("absolute inset-0 grid place-items-center", turn)}>
            <span className="triad-dot size-1 -translate-y-[4.5px] animate-[triad-burst_var(--duration-loop)_infinite] rounded-full bg-accent" />
          </span>
        ))}
      </span>
    </Spoken>
  );
}

import type { ReactNode } from "react";
import { cn } from "./class-names.ts";

/** How far a task or one of its steps has come. */
export type TaskState =
  | "queued"
  | "working"
  | "needs"
  | "failed"
  | "blocked"
  | "stopped"
  | "skipped"
  | "done";

const radius = 5.75;
const circumference = 2 * Math.PI * radius;
const ring = <circle cx="8" cy="8" r={radius} />;
const dashLength = 1.2;

const glyphs: Readonly<
  Record<
    Exclude<TaskState, "working">,
    { readonly label: string; readonly ink: string; readonly drawing: ReactNode }
  >
> = {
  queued: {
    label: "Up next",
    ink: "text-fg-tertiary",
    drawing: (
      <circle cx="8" cy="8" r={radius} strokeDasharray={`${dashLength} ${circumference / 8 - dashLength}`} />
    ),
  },
  needs: {
    label: "Needs you",
    ink: "text-warning",
    drawing: <circle cx="8" cy="8" r="4.25" fill="currentColor" stroke="none" />,
  },
  failed: {
    label: "Failed",
    ink: "text-danger-fg",
    drawing: (
      <>
        {ring}
        <path d="M8 5.6V8.2M8 10.4h.01" />
      </>
    ),
  },
  blocked: { label: "Blocked", ink: "text-fg-tertiary", drawing: withRing("M5.75 8h4.5") },
  stopped: {
    label: "Stopped",
    ink: "text-fg-tertiary",
    drawing: withRing("m6.25 6.25 3.5 3.5m0-3.5-3.5 3.5"),
  },
  skipped: { label: "Skipped", ink: "text-fg-tertiary/70", drawing: <path d="M5 8h6" /> },
  done: { label: "Done", ink: "text-fg-secondary", drawing: withRing("m6.1 8.1 1.3 1.3 2.5-2.5") },
};

interface StateGlyphProps {
  readonly state: TaskState;
  /** How much of the work is done, from 0 to 1. */
  readonly progress?: number | undefined;
  /** The glyph's name for assistive technology; false where the words beside it say it already. */
  readonly label?: string | false | undefined;
  readonly className?: string | undefined;
}

/** The one picture of a task's state. */
export function StateGlyph({ state, progress, label, className }: StateGlyphProps) {
  const done = progress === undefined ? undefined : Math.min(1, Math.max(0, progress));
  const name = label ?? stateName(state, done);
  const accessible = name ? { role: "img", "aria-label": name } : { "aria-hidden": true };
  return (
    <span
      data-state={state}
      data-progress={done === undefined ? undefined : ""}
      className={cn(
        "inline-flex size-4 shrink-0",
        state === "working" ? "text-fg" : glyphs[state].ink,
        // The whole element turns. A turning drawing would be drawn anew for each frame.
        state === "working" &&
          done === undefined &&
          "animate-[state-turn_var(--duration-loop)_linear_infinite]",
        className,
      )}
      {...accessible}
    >
      <svg
        aria-hidden
        viewBox="0 0 16 16"
        fill="none"
        stroke="currentColor"
        strokeWidth="1.5"
        strokeLinecap="round"
        strokeLinejoin="round"
        className="size-full"
      >
        {state === "working" ? <WorkingArc done={done} /> : glyphs[state].drawing}
      </svg>
    </span>
  );
}

/** A quarter of the ring while nobody knows how far the work is. */
function WorkingArc({ done = 0.25 }: { readonly done?: number | undefined }) {
  return (
    <>
      <g opacity="0.18">{ring}</g>
      <circle
        cx="8"
        cy="8"
        r={radius}
        transform="rotate(-90 8 8)"
        // A round cap would still show as a dot where nothing is done.
        strokeLinecap={done === 0 ? "butt" : "round"}
        strokeDasharray={`${done * circumference} ${circumference}`}
        className="transition-[stroke-dasharray] duration-slow"
      />
    </>
  );
}

function stateName(state: TaskState, done: number | undefined): string {
  if (state !== "working") return glyphs[state].label;
  return done === undefined ? "Working" : `Working, ${Math.round(done * 100)}%`;
}

function withRing(path: string): ReactNode {
  return (
    <>
      {ring}
      <path d={path} />
    </>
  );
}

import type { ReactNode } from "react";
import { StateGlyph, type TaskState } from "~/pages/ui/state-glyph.tsx";

interface StateLineProps {
  readonly state: TaskState;
  readonly text: ReactNode;
}

/** How one thing stands. Screen readers hear it when it changes. */
export function StateLine({ state, text }: StateLineProps) {
  return (
    <p role="status" className="flex items-start gap-2 text-sm">
      <StateGlyph state={state} label={false} className="mt-0.5" />
      <span className="min-w-0 flex-1 wrap-anywhere">{text}</span>
    </p>
  );
}

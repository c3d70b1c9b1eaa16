import { CheckIcon, CloseIcon } from "~/pages/ui/icons.tsx";
import { StateGlyph } from "~/pages/ui/state-glyph.tsx";
import type { CallStanding } from "./call-standing.ts";

/** Stands before the words of a step. What was left behind has no mark. */
export function StepMark({ standing }: { readonly standing: CallStanding }) {
  return (
    <span aria-hidden className="grid size-4 shrink-0 place-items-center">
      {standing === "done" && <CheckIcon size={14} />}
      {standing === "failed" && <CloseIcon size={14} />}
      {standing === "running" && <StateGlyph state="working" label={false} />}
      {standing === "waiting" && <StateGlyph state="queued" label={false} />}
    </span>
  );
}

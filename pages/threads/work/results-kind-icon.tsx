import { useMemo } from "react";
import { useLive } from "../live-value.ts";
import { entriesValue, presentedValue } from "../thread-state.ts";
import { resultsKind, resultsKindIcons } from "./result-kind.ts";
import { buildWorkItems } from "./work-items.ts";

interface ResultsKindIconProps {
  readonly workspaceId: string;
  readonly taskId: string;
}

/** Says what a task made, as far as that is known here; nobody is asked for it. */
export function ResultsKindIcon({ workspaceId, taskId }: ResultsKindIconProps) {
  const entries = useLive(entriesValue(workspaceId, taskId));
  const presented = useLive(presentedValue(workspaceId, taskId));
  const kind = useMemo(
    () => resultsKind(buildWorkItems(entries, undefined, presented)),
    [entries, presented],
  );
  const Icon = resultsKindIcons[kind];
  return <Icon aria-hidden className="size-4 shrink-0" />;
}

import { useCallback, useMemo, useState } from "react";
import type { ResultPlace } from "~/pages/results/result-place.ts";
import { ResultRowCard } from "~/pages/results/result-row-card.tsx";
import type { TaskResult } from "~/pages/results/task-results.ts";
import type { RenderCall } from "../tasks/task-log.tsx";

interface CallCards {
  readonly place: ResultPlace;
  readonly results: readonly TaskResult[];
  /** The key of the result that shows beside the log. */
  readonly shown: string | undefined;
  readonly onOpen: (result: TaskResult, element: HTMLElement) => void;
}

/** Lets a task's log show what its calls made. */
export function useCallCards({ place, results, shown, onOpen }: CallCards): RenderCall {
  const { workspaceId, repositoryId, sessionId } = place;
  const stable = useMemo(
    () => ({ workspaceId, repositoryId, sessionId }),
    [workspaceId, repositoryId, sessionId],
  );
  // A later call may write the same file, which then counts as its result. The earlier card stays where people saw it.
  const [seen, setSeen] = useState({ results, all: results });
  if (results !== seen.results) setSeen({ results, all: withSeen(results, seen.all) });
  const { all } = seen;
  return useCallback(
    (callId) => {
      const made = all.filter(({ key }) => key === callId || key.startsWith(`${callId}:`));
      if (made.length === 0) return undefined;
      return (
        <div className="grid gap-2 py-1">
          {made.map((result) => (
            <ResultRowCard
              key={result.key}
              place={stable}
              result={result}
              isCurrent={result.key === shown}
              onOpen={(element) => onOpen(result, element)}
            />
          ))}
        </div>
      );
    },
    [all, stable, shown, onOpen],
  );
}

function withSeen(results: readonly TaskResult[], seen: readonly TaskResult[]): readonly TaskResult[] {
  const keys = new Set(results.map(({ key }) => key));
  return [...results, ...seen.filter((one) => !one.check && !keys.has(one.key))];
}

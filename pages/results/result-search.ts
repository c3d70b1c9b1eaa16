import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { ResultPick } from "~/pages/threads/tabs/side-panel.ts";
import type { WorkItem } from "~/pages/threads/work/work-items.ts";
import { isFinal, type TaskResult } from "./task-results.ts";

/** What is as it is now is named by its path, so that the address still leads there after a newer save. */
export function resultSearchParams(result: TaskResult): ResultPick {
  const isCurrent = isFinal(result) && !result.earlier;
  return isCurrent
    ? { output: result.path, turn: undefined, result: undefined }
    : { output: undefined, turn: undefined, result: result.key };
}

export function matchesShownResult({ output, result }: ResultPick): (item: WorkItem) => boolean {
  const path = output && normalizeWorkspacePath(output);
  return (item) => item.key === result || item.path === path;
}

/** Where the named result stands; the newest when none is named or found, and -1 when there is none at all. */
export function indexOfShownResult(
  results: readonly TaskResult[],
  { output, turn, result }: ResultPick,
): number {
  const named = result ? results.findIndex(({ key }) => key === result) : -1;
  if (named >= 0) return named;
  if (output) {
    const path = normalizeWorkspacePath(output);
    const isNamed = (one: TaskResult): boolean => one.path === path;
    const isOfTurn = (one: TaskResult): boolean => isNamed(one) && one.turnId === turn;
    const fits = turn && results.some(isOfTurn) ? isOfTurn : isNamed;
    const final = results.findLastIndex((one) => fits(one) && !one.check);
    const found = final >= 0 ? final : results.findLastIndex(fits);
    if (found >= 0) return found;
  }
  return results.findLastIndex(({ check, earlier }) => !check && !earlier);
}

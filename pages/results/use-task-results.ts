/*
 * Turns a task's thread into what a results page shows: ordered results, paths a busy turn has yet
 * to make, and room copies it has shown. useTaskItems builds the work items from the thread;
 * useTaskResults orders and narrows them, then reads the same entries through readWorkLog for the
 * other two lists. The derived lists are memoized on their inputs, so a render with unchanged
 * entries doesn't read the log again.
 */
import { useMemo } from "react";
import { type Entry, StepKind, WorkStepState } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { mediaPathPattern } from "~/pages/base/media-kinds.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { isTurnBusy } from "~/pages/threads/model/turns.ts";
import type { ResultPick } from "~/pages/threads/tabs/side-panel.ts";
import { useThread } from "~/pages/threads/thread.ts";
import { endedWorkStates } from "~/pages/threads/words/work-words.ts";
import { buildWorkItems } from "~/pages/threads/work/work-items.ts";
import { readWorkLog } from "~/pages/threads/work/work-log.ts";
import { matchesShownResult } from "./result-search.ts";
import { orderTaskResults } from "./task-results.ts";

/** All that a task has made so far, in the order of its log. */
export function useTaskItems(workspaceId: string, taskId: string) {
  const { entries, view, loaded, error } = useThread(workspaceId, taskId, false);
  const turn = view?.session?.turn;
  const presented = view?.presented;
  const questions = view?.questions;
  const items = useMemo(
    () => buildWorkItems(entries, turn, presented, questions),
    [entries, turn, presented, questions],
  );
  return { items, entries, turn, loaded, error };
}

/** What a task has made, and what it is still at; of its drafts, only what the search names. */
export function useTaskResults(workspaceId: string, taskId: string, { output, result }: ResultPick) {
  const { items, entries, turn, loaded, error } = useTaskItems(workspaceId, taskId);
  const results = useMemo(
    () => orderTaskResults(items, matchesShownResult({ output, result })),
    [items, output, result],
  );
  // A turn that isn't busy gives no id here, and plannedPaths then returns at once without reading
  // the log.
  const workingTurn = turn && isTurnBusy(turn) ? turn.id : "";
  const planned = useMemo(() => plannedPaths(entries, workingTurn), [entries, workingTurn]);
  // A planned path is dropped once an item has it: with a.png and b.png planned and a.png made,
  // b.png stays.
  const made = new Set(items.map(({ path }) => path));
  return {
    results,
    turn,
    workingTurn,
    planned: planned.filter((path) => !made.has(path)),
    roomCopies: useMemo(() => shownRoomCopies(entries), [entries]),
    loaded,
    error,
  };
}

/** What the runs of a turn that goes on have yet to make. */
function plannedPaths(entries: readonly Entry[], workingTurn: string): readonly string[] {
  if (!workingTurn) return [];
  const runs = [...readWorkLog(entries).works.values()].filter(
    ({ turnId, work }) => turnId === workingTurn && !endedWorkStates.has(work.state),
  );
  const files = runs.flatMap(({ work }) => work.files);
  // A string returned here is kept whole and an empty array adds nothing, so one flatMap both
  // filters and maps.
  return files.flatMap(({ path, state }) =>
    state === WorkStepState.PLANNED && mediaPathPattern.test(path) ? normalizeWorkspacePath(path) : [],
  );
}

function shownRoomCopies(entries: readonly Entry[]): readonly string[] {
  const { calls, results } = readWorkLog(entries);
  // Starts from the results, so a call that has no result yet doesn't count as shown.
  const shown = [...results.keys()].flatMap((callId) => {
    const step = calls.get(callId)?.call.step;
    return step?.kind === StepKind.SHOW && /\.usdz$/i.test(step.path) ? step.path : [];
  });
  // Normalizing comes before the Set, so two spellings of one path end up as one entry, at the
  // place of the first.
  return [...new Set(shown.map(normalizeWorkspacePath))];
}

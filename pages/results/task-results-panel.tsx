/*
 * Shows one result of a task at a time, or a short text or an error while there is none to show.
 * The search picks the result out of the list that the results hook returns, and a choice made in
 * the viewer goes out through onSearch as a new search, so the panel keeps no selection of its
 * own. Once loading is done, a path that the search names but neither the results nor the turn's
 * presented files contain is reported to the caller.
 */
import { type RefObject, useEffect, useEffectEvent, useRef } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { baseName } from "~/pages/repositories/path-names.ts";
import type { ResultPick } from "~/pages/threads/tabs/side-panel.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { loadedLater } from "~/pages/ui/loaded-later.tsx";
import { indexOfShownResult, resultSearchParams } from "./result-search.ts";
import { useTaskResults } from "./use-task-results.ts";

/** Players and viewers, which no chat needs before somebody looks at a result. */
const TaskResultViewer = loadedLater(async () => (await import("./task-result-viewer.tsx")).TaskResultViewer);

interface TaskResultsPanelProps {
  readonly workspaceId: string;
  /** The chat's. */
  readonly repositoryId: string;
  readonly taskId: string;
  /** Says which result is shown. */
  readonly search: ResultPick;
  readonly onSearch: (search: ResultPick) => void;
  /** What was pressed to open them: its keys go on here. */
  readonly opener: RefObject<HTMLElement | undefined>;
  /** The task neither made nor showed the file that the search names. */
  readonly onMissing: (path: string) => void;
  readonly onExpand?: (() => void) | undefined;
  /** Leads back to the chat; present while the results cover it. */
  readonly onBack?: (() => void) | undefined;
}

/** What a task made, one result at a time. */
export function TaskResultsPanel(props: TaskResultsPanelProps) {
  const { workspaceId, repositoryId, taskId, search, onSearch, onBack } = props;
  const panel = useRef<HTMLDivElement>(null);
  const made = useTaskResults(workspaceId, taskId, search);
  const { results, loaded } = made;
  // With no results the index is -1, so this is undefined and the error or a text shows instead of
  // the viewer.
  const result = results[indexOfShownResult(results, search)];
  useMissingOutput(made, search, props.onMissing);
  useShortcuts(
    "panel",
    panel,
    { "panel.back": { when: () => onBack !== undefined, run: () => onBack?.() } },
    { layer: onBack !== undefined },
  );
  return (
    <div ref={panel} className="h-full">
      {result ? (
        <TaskResultViewer
          place={{ workspaceId, repositoryId, sessionId: taskId }}
          results={results}
          result={result}
          onSelect={(next) => onSearch(resultSearchParams(next))}
          workingTurn={made.workingTurn}
          planned={made.planned.map(baseName)}
          roomCopies={made.roomCopies}
          onExpand={props.onExpand}
          isExpanded={onBack !== undefined}
          opener={props.opener}
          meanwhile={<Told>Loading results…</Told>}
        />
      ) : made.error && !loaded ? (
        <ErrorNotice variant="page">{made.error}</ErrorNotice>
      ) : (
        <Told>{loaded ? "Pictures and clips this task makes open here." : "Loading results…"}</Told>
      )}
    </div>
  );
}

/**
 * An output element is a live region, so screen readers can announce the change from loading to
 * empty.
 */
function Told({ children }: { readonly children: string }) {
  return <output className="grid h-full place-items-center p-6 text-center text-meta">{children}</output>;
}

function useMissingOutput(
  { results, turn, loaded }: ReturnType<typeof useTaskResults>,
  { output }: ResultPick,
  onMissing: (path: string) => void,
): void {
  const path = output && normalizeWorkspacePath(output);
  const isNamed = ({ path: own }: { readonly path: string }): boolean => normalizeWorkspacePath(own) === path;
  // Before loading is done the file may still turn up, so nothing counts as missing yet. Both
  // sides are normalized, so workspace/a.png in the search matches a result at /a.png.
  const isMissing = loaded && turn && path && !results.some(isNamed) && !turn.presented.some(isNamed);
  // A plain string keeps the effect tied to the path alone: a new results array in which the same
  // path is still missing doesn't report it again.
  const missing = isMissing ? path : "";
  // The effect calls the newest onMissing without depending on it, so a callback made anew on each
  // render causes no second report.
  const tell = useEffectEvent(onMissing);
  useEffect(() => {
    if (missing) tell(missing);
  }, [missing]);
}

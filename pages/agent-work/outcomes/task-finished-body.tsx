/*
 * Lays out the end of a task's run: a stopped notice or the summary, then a final sequence if
 * there is one, then the remaining outputs. The presented files are indexed by normalized path,
 * and that index travels down in `place` to the sequence and the outputs. The same index gives the
 * outputs their order.
 */
import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { knownRepository, RepositoryScope } from "~/pages/threads/data/repository-scope.tsx";
import type { TaskFinish } from "~/pages/threads/log/task-result.ts";
import { MarkdownText } from "~/pages/ui/markdown-text.tsx";
import { StateRow } from "~/pages/ui/rows.tsx";
import { finalSequenceOf, type OpenResult, type TaskOutput } from "./output-kinds.ts";
import { SequenceOutput } from "./sequence-output.tsx";
import { TaskOutputs } from "./task-outputs.tsx";

interface TaskFinishedBodyProps {
  readonly workspaceId: string;
  readonly finish: Pick<TaskFinish, "summary" | "outputs">;
  /** The files that the run showed; nothing while they aren't known. */
  readonly presented: readonly PresentedFile[] | undefined;
  /** When it ended, in milliseconds since the epoch. */
  readonly endedAt: number;
  /**
   * Replaces the summary with a notice, and shows the presented files in place of
   * `finish.outputs`.
   */
  readonly stopped?: boolean;
  /** Without the task's own words. */
  readonly quiet?: boolean;
  readonly taskId: string;
  readonly onOpenResult?: OpenResult | undefined;
  readonly onOpenFile?: ((path: string) => void) | undefined;
  /** The run, when the task has gone on since. */
  readonly earlierTurnId?: string | undefined;
}

/** What a task that is over said and made. */
export function TaskFinishedBody(props: TaskFinishedBodyProps) {
  const { workspaceId, finish, presented = [], stopped = false, quiet = false } = props;
  const { taskId, onOpenResult, onOpenFile } = props;
  // A path that was presented twice keeps its first position but its latest file, as a `Map` does
  // when a key is set again.
  const stored = new Map(presented.map((file) => [normalizeWorkspacePath(file.path), file]));
  const made = stopped ? presented : finish.outputs;
  // A sequence needs `onOpenResult`. Without it, the files stay together in the ordinary list.
  const sequence = onOpenResult && finalSequenceOf(made);
  // What belongs to the sequence is taken out here, or it would be listed a second time below it.
  const outputs = sequence ? made.filter((output) => !sequence.isInside(output)) : made;
  // Tests the prop itself, since `presented` defaults to an empty list. A known but empty list
  // thus keeps the time, and an unknown one gives 0.
  const endedAt = props.presented ? props.endedAt : 0;
  const place = { workspaceId, taskId, stored, endedAt, onOpenResult };
  return (
    <RepositoryScope repository={knownRepository(presented.find((file) => file.repositoryId)?.repositoryId)}>
      {stopped && (
        <StateRow state="stopped">
          <p className="text-base leading-6">Stopped before it finished</p>
        </StateRow>
      )}
      {!stopped && !quiet && finish.summary && <MarkdownText text={finish.summary} />}
      {sequence && <SequenceOutput place={place} output={sequence.final} onOpenResult={onOpenResult} />}
      {outputs.length > 0 && (
        <TaskOutputs
          {...place}
          outputs={inShownOrder(outputs, [...stored.keys()])}
          onOpenFile={onOpenFile}
          earlierTurnId={props.earlierTurnId}
        />
      )}
    </RepositoryScope>
  );
}

/** What the task showed comes first, in the order in which it did. */
function inShownOrder(outputs: readonly TaskOutput[], shown: readonly string[]): readonly TaskOutput[] {
  const placeOf = ({ path }: TaskOutput): number => {
    const place = shown.indexOf(normalizeWorkspacePath(path));
    // A plain -1 would sort files that weren't shown to the front.
    return place < 0 ? shown.length : place;
  };
  // With `b, a` shown, the outputs `a, c, b` get places 1, 2 and 0 and come out as `b, a, c`. The
  // sort is stable, so files that weren't shown keep their own order at the end.
  return outputs.toSorted((one, other) => placeOf(one) - placeOf(other));
}

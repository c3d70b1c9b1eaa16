import { type Entry, WorkState, WorkStepState } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { mediaPathPattern } from "~/pages/base/media-kinds.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { parseTaskResult } from "./task-result.ts";

/** A file that was made in a chat. */
export interface MadeFile {
  readonly path: string;
  /** The task that made it; empty for what the chat's agent made itself. */
  readonly taskId: string;
  /** Empty when unknown. */
  readonly turnId: string;
  /** The entry at which the chat learnt of it. */
  readonly seq: bigint;
}

/** What there is to look at and to hear of all that was made in a chat, by itself and by its tasks. */
export function madeFilesOf(entries: readonly Entry[]): readonly MadeFile[] {
  return entries.flatMap(({ seq, turnId: ownTurn, body }) => {
    if (body.case === "work" && body.value.state === WorkState.DONE)
      return body.value.files
        .filter(({ path, state }) => state !== WorkStepState.FAILED && mediaPathPattern.test(path))
        .map(({ path }) => ({ path: normalizeWorkspacePath(path), taskId: "", turnId: ownTurn, seq }));
    if (body.case !== "subagentUpdate" || body.value.kind !== "finished") return [];
    const { subagentId: taskId, result, turnId } = body.value;
    return parseTaskResult(result, 0)
      .outputs.filter(({ path }) => mediaPathPattern.test(path))
      .map(({ path }) => ({ path: normalizeWorkspacePath(path), taskId, turnId, seq }));
  });
}

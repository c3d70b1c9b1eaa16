import type { Entry } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { mediaPathPattern } from "~/pages/base/media-kinds.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { parseTaskResult } from "./task-result.ts";

/** A file that a task of a chat made. */
export interface MadeFile {
  readonly path: string;
  readonly taskId: string;
  /** Empty when unknown. */
  readonly turnId: string;
  /** The entry at which the chat learnt of it. */
  readonly seq: bigint;
}

/** What there is to look at and to hear of all that the tasks of a chat told it they made. */
export function madeFilesOf(entries: readonly Entry[]): readonly MadeFile[] {
  return entries.flatMap(({ seq, body }) => {
    if (body.case !== "subagentUpdate" || body.value.kind !== "finished") return [];
    const { subagentId: taskId, result, turnId } = body.value;
    return parseTaskResult(result, 0)
      .outputs.filter(({ path }) => mediaPathPattern.test(path))
      .map(({ path }) => ({ path: normalizeWorkspacePath(path), taskId, turnId, seq }));
  });
}

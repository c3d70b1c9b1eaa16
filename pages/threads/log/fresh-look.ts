/*
 * Tells whether the calls that a turn still waits for are fresh looks, made directly or awaited as
 * tasks. The newest message with calls decides alone; older ones serve only to find which tasks a
 * look started.
 */
import { type Entry, StepKind, type ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { parseCallArguments } from "./call-arguments.ts";
import { messageOf } from "./entry-texts.ts";
import { parseSubagentResults, startedTaskId } from "./subagent-results.ts";

/** What a turn waits for is only somebody's fresh look at the work. */
export function isFreshLookWait(entries: readonly Entry[]): boolean {
  const answered = new Set<string>();
  // Walking backwards meets results before the calls they answer, so `answered` is complete for a
  // message once it is reached.
  for (let index = entries.length - 1; index >= 0; index--) {
    const entry = entries[index]!;
    if (entry.body.case === "toolResult") answered.add(entry.body.value.callId);
    const calls = messageOf(entry)?.toolCalls;
    if (!calls?.length) continue;
    const pending = calls.filter(({ id }) => !answered.has(id));
    if (!pending.length) return false;
    if (pending.every(({ step }) => step?.kind === StepKind.LOOK)) return true;
    if (!pending.every(({ step }) => step?.kind === StepKind.AWAIT_TASKS)) return false;
    const looks = freshLookTaskIds(entries.slice(0, index));
    return pending.every((call) => awaitsOnly(call, looks));
  }
  return false;
}

function awaitsOnly(call: ToolCall, looks: ReadonlySet<string>): boolean {
  const { subagent_ids: ids } = parseCallArguments(call);
  // The length check matters because `every` is true for an empty list, which would pass a wait
  // that names no task.
  return Array.isArray(ids) && ids.length > 0 && ids.every((id) => typeof id === "string" && looks.has(id));
}

function freshLookTaskIds(entries: readonly Entry[]): ReadonlySet<string> {
  const looks = new Set<string>();
  const tasks = new Set<string>();
  for (const { body } of entries) {
    if (body.case === "message")
      for (const { id, step } of body.value.toolCalls) if (step?.kind === StepKind.LOOK) looks.add(id);
    // Walking forwards, a look's call is noted before its result arrives, so results of other
    // calls are skipped here.
    if (body.case !== "toolResult" || !looks.has(body.value.callId)) continue;
    const { finished, running, unread } = parseSubagentResults(body.value.text);
    const named = startedTaskId(body.value.text);
    for (const id of [...finished.keys(), ...running, ...unread, ...(named ? [named] : [])]) tasks.add(id);
  }
  return tasks;
}

/*
 * Streams the output of a command to its watchers and cancels commands that run. Output is looked
 * for among the thread's live processes, then in its log, and finally a call that hasn't begun
 * gets an empty stand-by process. The two methods meet on the topic of the process: a cancellation
 * is announced there, so that watchers read the state again and finish.
 */
import { Code, type ServiceImpl } from "@connectrpc/connect";
import type { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { threadFor, threadsOf } from "../agent/access.ts";
import { processTopic } from "../agent/processes.ts";
import type { Process, Thread } from "../agent/thread.ts";
import { workspaceMemberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { refusal } from "../refusal.ts";
import { follow } from "../streams.ts";

type CommandMethods = Pick<ServiceImpl<typeof SessionService>, "watchOutput" | "cancelCommand">;

const entriesAtOnce = 1_000;

/** The commands that the agent runs, and what they print. */
export function commandMethods(cloud: Cloud): CommandMethods {
  return {
    async *watchOutput({ workspaceId, sessionId, processId, afterOffset }, context) {
      const thread = threadFor(cloud, context, workspaceId, sessionId);
      // Both variables outlive a single message. Each message sends what came after the last one:
      // with an offset of 10 and 25 characters of output it sends 10 to 25, and the next begins at
      // 25.
      let offset = Number(afterOffset);
      let hasEnded = false;
      const message = () => {
        const process =
          thread.processes.get(processId) ??
          loggedProcess(thread, processId) ??
          // A command that waits behind another has nothing to say yet.
          (isWaiting(thread, processId) ? notBegun : undefined);
        if (!process) throw refusal(Code.NotFound, "This command’s output isn’t available.");
        // A client may come with an offset beyond the output. It is cut to the end, which gives an
        // empty text rather than a wrong start.
        const start = Math.min(offset, process.output.length);
        offset = process.output.length;
        hasEnded = process.state !== "running";
        return {
          offset: BigInt(start),
          text: process.output.slice(start),
          endOffset: BigInt(offset),
          ended: hasEnded,
        };
      };
      for await (const news of follow(cloud, context, processTopic(processId), () => [message()], message)) {
        yield news;
        // Checked after the yield, so that the last piece of output is delivered before the stream
        // closes.
        if (hasEnded) return;
      }
    },

    cancelCommand({ workspaceId, processId }, context) {
      const process = threadsOf(cloud, workspaceMemberOf(cloud, context, workspaceId))
        .map((thread) => thread.processes.get(processId))
        .find((one) => one !== undefined);
      if (!process) throw refusal(Code.NotFound, "This command is no longer running.");
      // A process that has ended keeps its state, and a late cancellation doesn't relabel it.
      if (process.state === "running") process.state = "cancelled";
      cloud.changes.announce(processTopic(processId));
      return {};
    },
  };
}

/**
 * The state "running" keeps the stream open until the command begins. All watchers share this
 * object, so it must not be changed.
 */
const notBegun: Process = { output: "", state: "running" };

/** The log has the call, and no answer to it. */
function isWaiting({ log }: Thread, callId: string): boolean {
  const end = log.length();
  // Only the latest 1,000 entries are searched, so a call further back doesn't count as waiting.
  const bodies = log.between(Math.max(end - entriesAtOnce, 0), end).map(({ body }) => body);
  return (
    bodies.some((body) => body.case === "message" && body.value.toolCalls.some(({ id }) => id === callId)) &&
    !bodies.some((body) => body.case === "toolResult" && body.value.callId === callId)
  );
}

/** The output of a command that ran before the service was started. */
function loggedProcess({ log }: Thread, processId: string): Process | undefined {
  // Searches backwards in windows, newest first. A log of 2,500 entries is read as 1,500 to 2,500,
  // 500 to 1,500 and 0 to 500, with the start held at zero.
  for (let end = log.length(); end > 0; end -= entriesAtOnce)
    for (const { body } of log.between(Math.max(end - entriesAtOnce, 0), end))
      if (body.case === "toolResult" && body.value.process?.id === processId)
        return { output: body.value.process.output, state: "ended" };
  return undefined;
}

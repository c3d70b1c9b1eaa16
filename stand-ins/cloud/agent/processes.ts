/*
 * Plays a command's output into a process record on the thread, announcing each added piece so
 * that listeners can read the growing text. The record is shared: its state can be set to
 * cancelled from outside while the loop runs. At the end the outcome becomes a message with a
 * state, an exit code and a shortened log.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { CommandRunState, type ProcessRecordSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Cloud } from "../cloud.ts";
import { stayWhileHeld } from "./held.ts";
import type { Process, Thread } from "./thread.ts";

/** What a command prints, piece by piece. */
export interface Output {
  readonly pieces: readonly string[] | AsyncIterable<string>;
  /** Between two pieces. */
  readonly everyMs?: number;
  readonly exitCode?: number;
}

interface Runner {
  readonly cloud: Cloud;
  readonly thread: Thread;
  readonly signal: AbortSignal;
  readonly pause: (milliseconds: number) => Promise<void>;
}

const keptLines = 100;

export function processTopic(callId: string): string {
  return `process:${callId}`;
}

/** Prints a command's output at its pace, until it ends or is cancelled. */
export async function runProcess(
  { cloud, thread, pause, signal }: Runner,
  callId: string,
  { pieces, everyMs = 250, exitCode = 0 }: Output,
): Promise<MessageInitShape<typeof ProcessRecordSchema>> {
  const process: Process = { output: "", state: "running" };
  // Has to be stored before the first piece, so that others can find the process and cancel it.
  thread.processes.set(callId, process);
  try {
    for await (const piece of pieces) {
      await pause(everyMs);
      // Looked at after the pause, so a cancellation during it drops the waiting piece.
      if (process.state === "cancelled") break;
      process.output += piece;
      cloud.changes.announce(processTopic(callId));
      await stayWhileHeld(cloud, piece.trim(), signal);
    }
  } catch (error) {
    // Stopping the agent ends its command, which the log is to tell.
    if (signal.reason !== "stopped") throw error;
    process.state = "cancelled";
  }
  // Leaves a cancellation in place, even one that came after the last piece.
  if (process.state === "running") process.state = "ended";
  cloud.changes.announce(processTopic(callId));
  // A cancelled command reports 130, whatever exit code it was given.
  const isCancelled = process.state === "cancelled";
  return {
    id: callId,
    state: isCancelled
      ? CommandRunState.CANCELLED
      : exitCode === 0
        ? CommandRunState.COMPLETED
        : CommandRunState.FAILED,
    exitCode: isCancelled ? 130 : exitCode,
    ...keptOutput(process.output, callId),
  };
}

/** A long log keeps its beginning and its end. */
function keptOutput(
  output: string,
  callId: string,
): Pick<MessageInitShape<typeof ProcessRecordSchema>, "output" | "omittedBytes" | "logPath"> {
  // Of 250 lines, the first and last 50 stay and a marker replaces the 150 between them. A newline
  // at the end counts as one more, empty line.
  const lines = output.split("\n");
  if (lines.length <= keptLines) return { output, omittedBytes: 0n, logPath: "" };
  const left = lines.slice(keptLines / 2, -keptLines / 2);
  const bytes = Buffer.byteLength(left.join("\n"));
  const logPath = `/var/log/zumo/${callId}.log`;
  const marker = `[… ${left.length} lines, ${Math.ceil(bytes / 1000)} KB omitted; the whole log is in ${logPath} …]`;
  return {
    output: [...lines.slice(0, keptLines / 2), marker, ...lines.slice(-keptLines / 2)].join("\n"),
    omittedBytes: BigInt(bytes),
    logPath,
  };
}

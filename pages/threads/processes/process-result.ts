import { CommandRunState, type ToolResult } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { countOf } from "~/pages/ui/format.ts";

type ProcessState =
  | "running"
  | "completed"
  | "failed"
  | "cancelled"
  | "rejected"
  | "outcome_unknown"
  | "timed_out";

/** How a process that a step ran stands, and what it wrote. */
export interface ProcessResult {
  readonly state: ProcessState;
  readonly exitCode: number;
  /** A marker line may stand for what was left out of it. */
  readonly output: string;
  /** How much was left out. */
  readonly omittedBytes: number;
  /** Where the whole log lies on the computer; empty when it wasn't kept. */
  readonly logPath: string;
  /** Why the step was refused. */
  readonly refusal?: string;
}

const stateNames: Readonly<Record<CommandRunState, ProcessState>> = {
  [CommandRunState.UNSPECIFIED]: "running",
  [CommandRunState.RUNNING]: "running",
  [CommandRunState.COMPLETED]: "completed",
  [CommandRunState.FAILED]: "failed",
  [CommandRunState.CANCELLED]: "cancelled",
  [CommandRunState.REJECTED]: "rejected",
  [CommandRunState.OUTCOME_UNKNOWN]: "outcome_unknown",
  [CommandRunState.TIMED_OUT]: "timed_out",
};

/** The process that a result tells of, by its id. */
export function processResultOf({
  process,
}: Pick<ToolResult, "process">): readonly [id: string, result: ProcessResult] | undefined {
  if (!process?.id) return undefined;
  const { id, state, exitCode, output, omittedBytes, logPath } = process;
  const name = stateNames[state] ?? "running";
  return [id, { state: name, exitCode, output, omittedBytes: Number(omittedBytes), logPath }];
}

/** A late word that a process runs never hides how it ended. */
export function keepTerminalProcessState(
  earlier: ProcessResult | undefined,
  later: ProcessResult,
): ProcessResult {
  return earlier && hasEnded(earlier) && !hasEnded(later) ? earlier : later;
}

export function hasEnded({ state }: Pick<ProcessResult, "state">): boolean {
  return state !== "running";
}

const stateWords: Readonly<Partial<Record<ProcessState, string>>> = {
  failed: "didn’t work",
  cancelled: "stopped",
  rejected: "didn’t run",
  outcome_unknown: "may not have finished",
  timed_out: "took too long",
};

/** These end with a code of their own, which says nothing about the command. */
const endedFromOutside: ReadonlySet<ProcessState> = new Set(["cancelled", "timed_out", "outcome_unknown"]);

/** How a process fell short; empty when it didn't. */
export function processFailureWords(
  { state, exitCode }: Pick<ProcessResult, "state" | "exitCode">,
  reason: { readonly why: string; readonly ran: boolean },
): string {
  if (exitCode !== 0 && !endedFromOutside.has(state)) return "didn’t work";
  const words = stateWords[state];
  if (!words) return "";
  return `${reason.ran ? "didn’t work" : words}${reason.why && `: ${reason.why}`}`;
}

interface CutOutput {
  readonly before: string;
  /** What is missing, in words. */
  readonly omitted: string;
  readonly after: string;
}

// Whether the line ends like one is asked first, and once: it may be as long as the output, with any words in it.
const omittedMarker = /^(?=\[… .* …\]$)\[… (?:(\d+) lines?, )?(.*?) omitted; .*/m;

/** An output in two parts with what was left out between them; nothing when it is whole. */
export function splitAtOmitted({
  output,
  omittedBytes,
  logPath,
}: Pick<ProcessResult, "output" | "omittedBytes" | "logPath">): CutOutput | undefined {
  const marker = omittedBytes > 0 ? omittedMarker.exec(output) : null;
  if (!marker) return undefined;
  const [line, count, size = ""] = marker;
  const amount = count === undefined ? size : `${countOf(Number(count), "line")} (${size})`;
  const log = logPath ? "the whole log stays on this computer for 7 days" : "the full output wasn’t kept";
  return {
    before: output.slice(0, marker.index).replace(/\n$/, ""),
    omitted: `${amount} not shown · ${log}`,
    after: output.slice(marker.index + line.length).replace(/^\n/, ""),
  };
}

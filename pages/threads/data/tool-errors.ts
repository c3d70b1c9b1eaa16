import { parseRecord, textOf, textsOf } from "~/pages/base/records.ts";

/** Why a step failed. */
export interface ToolError {
  readonly message: string;
  /** The result is missing; the call itself may have worked. */
  readonly unavailable?: true;
  /** Empty when none was given. */
  readonly code: string;
  readonly runtimes: readonly string[];
  readonly limit?: number;
  readonly gpu?: true;
}

/** Reads the text of a failed result: a record, or words that stand for themselves. */
export function parseToolError(text: string): ToolError {
  const error = parseRecord(text);
  if (!error) return { message: text, code: "", runtimes: [] };
  const { message, error: code, runtimes, limit } = error;
  return {
    message: typeof message === "string" ? message : "Something went wrong.",
    code: textOf(code),
    runtimes: textsOf(runtimes),
    ...(error["result_unavailable"] === true && { unavailable: true }),
    ...(typeof limit === "number" && { limit }),
    ...(error["gpu"] === true && { gpu: true }),
  };
}

/** The one error that tells why a run stopped: the one with the run's own code, else the code they all share. */
export function pickToolError(errors: readonly ToolError[], preferredCode: string): ToolError | undefined {
  const telling = errors.filter(({ code, unavailable }) => code && !unavailable);
  const last = telling.at(-1);
  return (
    telling.findLast(({ code }) => code === preferredCode) ??
    (telling.every(({ code }) => code === last?.code) ? last : undefined)
  );
}

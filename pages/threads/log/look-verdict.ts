import { isRecord, listOf, textOf } from "~/pages/base/records.ts";
import { parseSubagentResults, startedTaskId } from "./subagent-results.ts";

/** What somebody found who saw the work with fresh eyes. */
export interface LookVerdict {
  readonly verdict: "looks_right" | "needs_fixes" | "could_not_look";
  readonly summary: string;
  readonly findings: readonly { readonly problem: string }[];
}

/** The results of tasks by their id, and the tasks that were stopped. */
export interface TaskResults {
  readonly results: ReadonlyMap<string, Readonly<Record<string, unknown>>>;
  readonly stopped: ReadonlySet<string>;
}

const verdicts = ["looks_right", "needs_fixes", "could_not_look"] as const;

export const couldNotLook: LookVerdict = { verdict: "could_not_look", summary: "", findings: [] };

/** Reads what a call for a fresh look led to; nothing while the look goes on. */
export function readLookVerdict(
  resultText: string,
  { results, stopped }: TaskResults,
): LookVerdict | undefined {
  const told = parseSubagentResults(resultText);
  const [taskId = startedTaskId(resultText) ?? ""] = [
    ...told.finished.keys(),
    ...told.running,
    ...told.stopped,
    ...told.unread,
  ];
  if (stopped.has(taskId) || told.stopped.includes(taskId))
    return { ...couldNotLook, summary: "It didn’t finish in time, so it was stopped." };
  const result = told.finished.get(taskId)?.result ?? results.get(taskId);
  if (!result) return undefined;
  const verdict = verdicts.find((one) => one === result["verdict"]);
  if (!verdict) return couldNotLook;
  const { summary, findings } = result;
  return {
    verdict,
    summary: textOf(summary),
    findings: listOf(findings).flatMap((finding) => {
      const problem = isRecord(finding) ? finding["problem"] : undefined;
      return typeof problem === "string" ? [{ problem }] : [];
    }),
  };
}

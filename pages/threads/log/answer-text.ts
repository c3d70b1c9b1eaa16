import type { Question } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { parseRecord, textOf } from "~/pages/base/records.ts";
import { normalizeQuestionOptions } from "./question-arguments.ts";

/** The most characters of an answer. */
export const answerTextLimit = 8000;

/** What the agent reads: the picks in the order of the options, each on a line, then what was typed. */
export function answerText(
  { options, multiple }: Pick<Question, "options" | "multiple">,
  picked: readonly string[],
  typed: string,
): string {
  const text = typed.trim();
  if (!multiple || picked.length === 0) return text;
  const picks = options.filter((label) => picked.includes(label));
  return [...picks, ...(text ? [text] : [])].join("\n");
}

export interface AnsweredQuestion {
  readonly question: string;
  readonly picks: readonly { readonly label: string; readonly sketch: string }[];
  /** What the person said beside their picks. */
  readonly note: string;
}

/** Reads a question and its answer from the log; nothing while there is no answer. */
export function parseAnsweredQuestion(callArguments: string, result: string): AnsweredQuestion | undefined {
  const call = parseRecord(callArguments);
  const outcome = parseRecord(result);
  if (!call || !outcome) return undefined;
  const question = textOf(call["question"]);
  if (outcome["withdrawn"] === true) return { question, picks: [], note: "" };
  const answer = textOf(outcome["answer"]);
  if (!answer.trim()) return undefined;
  const sketches = new Map(
    normalizeQuestionOptions(call["options"]).map(({ label, sketch }) => [textOf(label), textOf(sketch)]),
  );
  const pick = (label: string) => ({ label, sketch: sketches.get(label) ?? "" });
  if (call["multiple"] !== true) return { question, picks: [pick(answer)], note: "" };
  const [picks = "", ...notes] = answer.split(/\n[^\S\n]*\n/);
  const labels = picks.split("\n").filter((line) => line.trim());
  return { question, picks: labels.map(pick), note: notes.join("\n\n").trim() };
}

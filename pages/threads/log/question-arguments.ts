import { create } from "@bufbuild/protobuf";
import { type Question, QuestionSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isRecord, textOf } from "~/pages/base/records.ts";

/** An option as the agent writes it. `generate` starts a paid generation. */
type OptionArguments = Readonly<
  Partial<Record<"label" | "sketch" | "detail" | "image" | "audio" | "generate", unknown>>
>;

/** What a question has from the service, and not from the agent's call. */
type AddedByService =
  | "$typeName"
  | "$unknown"
  | "id"
  | "sessionId"
  | "callId"
  | "createdAt"
  | "context"
  | "ui"
  | "uiRevisionId";

const unknownPrice = -1n;

/** What an agent's call to ask a question says. */
export function normalizeQuestionOptions(value: unknown): readonly OptionArguments[] {
  if (!Array.isArray(value)) return [];
  return value.map((option: unknown) =>
    typeof option === "string" ? { label: option } : isRecord(option) ? option : {},
  );
}

/** The page in which a call asks; empty for none. What costs credits is asked in the app alone. */
export function questionPage({ ui, options }: Readonly<Record<string, unknown>>): string {
  return isPriced(normalizeQuestionOptions(options)) ? "" : textOf(ui);
}

/**
 * The question as far as the agent has written it; nothing for one that is better shown whole. An option
 * shows once its sketch begins or the next one does, unless `shownCount` says that it showed already.
 */
export function draftedQuestionFrom(
  value: unknown,
  logged: boolean,
  shownCount: number,
): Question | undefined {
  if (!isRecord(value) || "ui" in value) return undefined;
  const written = normalizeQuestionOptions(value["options"]);
  if (written.some((option) => "image" in option)) return undefined;
  const last = Array.isArray(value["options"]) ? (value["options"].at(-1) as unknown) : undefined;
  const isBegun = !logged && isRecord(last) && !("sketch" in last) && written.length > shownCount;
  const options = isBegun ? written.slice(0, -1) : written;
  const texts = (key: "sketch" | "detail" | "audio"): string[] =>
    options.some((option) => key in option) ? options.map((option) => textOf(option[key])) : [];
  // With all its fields, so that the compiler names a new one here.
  const question: Omit<Question, AddedByService> = {
    text: textOf(value["question"]),
    options: options.map(({ label }) => textOf(label)),
    optionSketches: texts("sketch"),
    optionDetails: texts("detail"),
    optionImages: [],
    optionAudio: texts("audio"),
    optionPrices: isPriced(options)
      ? options.map((option) => ("generate" in option ? unknownPrice : 0n))
      : [],
    multiple: value["multiple"] === true,
  };
  return create(QuestionSchema, question);
}

function isPriced(options: readonly OptionArguments[]): boolean {
  return options.some((option) => "generate" in option);
}

/** Stands for a question whose options got lost on the way. */
export function questionFromText(text: string): Question {
  const empty = ["", "", "", ""];
  return create(QuestionSchema, { text, options: empty, optionSketches: empty, optionDetails: empty });
}

/*
 * Puts a question to the person and holds the script until it is answered, skipped or withdrawn.
 * The question is first logged as a call, then added to the thread's open questions and announced.
 * After that the code waits until it shows up among the closed ones, and logs the result under the
 * same call id. The answer goes back to the script as text, with data when a page supplied some.
 */
import { create, type JsonObject, type JsonValue, type MessageInitShape, toJson } from "@bufbuild/protobuf";
import { timestampFromMs, ValueSchema } from "@bufbuild/protobuf/wkt";
import { QuestionSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { closeQuestion, logResult } from "./asks.ts";
import { tellPeople } from "./news.ts";
import { savePage, type UiPage } from "./ui-pages.ts";
import { hasNew, type Work } from "./work.ts";

export interface Option {
  readonly label: string;
  readonly detail?: string;
  readonly sketch?: string;
  readonly image?: string;
  readonly audio?: string;
  /** In dollars; makes the option start a paid generation. */
  readonly price?: number;
}

/**
 * Options, context and page are all optional; a question with none of them is answered in free
 * words.
 */
interface Asked {
  readonly question: string;
  readonly context?: string;
  readonly options?: readonly Option[];
  readonly multiple?: boolean;
  /** A page to answer in. */
  readonly page?: UiPage;
}

/** What the person answered: in words, and in a page also as data. */
interface Answer {
  readonly text: string;
  readonly value?: JsonValue;
}

/**
 * Asks the person and gives the answer: empty when they skip the question, nothing when they write a
 * message instead.
 */
export async function ask(work: Work, text: string, asked: Asked): Promise<string | null> {
  // Uses ?? rather than ||, so that a skipped question's empty text stays different from null,
  // which means withdrawn.
  return (await askForValue(work, text, asked))?.text ?? null;
}

/** Does the same for a question with a page, whose answer is data too. */
export async function askForValue(work: Work, text: string, asked: Asked): Promise<Answer | null> {
  const { cloud, thread } = work;
  const options = asked.options ?? [];
  const [callId = ""] = await work.call(text, [
    {
      name: "ask_question",
      shown: { case: "question", value: true },
      arguments: {
        question: asked.question,
        ...(options.length > 0 && { options: options.map(optionArgument) }),
        ...(asked.multiple && { multiple: true }),
        ...(asked.page && { ui: asked.page.path }),
      },
    },
  ]);
  return work.once(async (newId) => {
    const id = newId("question");
    // The id may already belong to an open or closed question. Then nothing is added or announced
    // a second time, and the code goes straight on to waiting.
    const isKnown = [...thread.view.questions, ...thread.view.closedQuestions].some((one) => one.id === id);
    if (!isKnown) {
      const question = create(QuestionSchema, {
        id,
        callId: callId,
        sessionId: thread.id,
        createdAt: timestampFromMs(cloud.now()),
        text: asked.question,
        context: asked.context,
        multiple: asked.multiple,
        ...(asked.page && { ui: asked.page.path, uiRevisionId: savePage(work, asked.page) }),
        ...optionLists(options),
      });
      cloud.threads.update(thread, { questions: [...thread.view.questions, question] });
      tellPeople(cloud, thread, { kind: "question", body: asked.question, subjectId: id });
    }
    // Something new on the thread while the question is open withdraws it. The closed list is read
    // after that, so the withdrawal can be found in the same pass.
    const closed = await work.waitFor("answer", () => {
      const pending = thread.view.questions.find((one) => one.id === id);
      if (pending && hasNew(thread)) closeQuestion(cloud, thread, pending, "withdrawn");
      return thread.view.closedQuestions.find((one) => one.id === id);
    });
    const isWithdrawn = closed.state === "withdrawn";
    // A page's data is kept apart from the question but under the same id. Without any, value
    // stays undefined and the spreads below add nothing.
    const given = thread.view.closedUis.find((one) => one.id === id)?.value;
    const value = given && { value: toJson(ValueSchema, given) };
    const result: JsonObject = isWithdrawn ? { withdrawn: true } : { answer: closed.answer, ...value };
    logResult(cloud, thread, callId, result);
    return isWithdrawn ? null : { text: closed.answer, ...value };
  });
}

/**
 * Leaves out what is empty. The price itself isn't passed on, only that choosing the option
 * generates something; a price of 0 counts as none.
 */
function optionArgument({ label, detail, sketch, image, audio, price }: Option): JsonObject {
  return {
    label,
    ...(sketch && { sketch }),
    ...(detail && { detail }),
    ...(image && { image }),
    ...(audio && { audio }),
    ...(price && { generate: true }),
  };
}

/** One list per fact, each empty when no option has it. */
function optionLists(options: readonly Option[]): Omit<MessageInitShape<typeof QuestionSchema>, "$typeName"> {
  // Lists match the options by position, so gaps are filled with empty text: if only the first of
  // two options has the detail "Blue", the list is "Blue" and "".
  const texts = (key: "detail" | "sketch" | "image" | "audio") =>
    options.some((one) => one[key]) ? options.map((one) => one[key] ?? "") : [];
  // Prices become whole millionths of a dollar, so 0.04 turns into 40000. Rounding is needed
  // because BigInt throws on fractions.
  return {
    options: options.map((one) => one.label),
    optionDetails: texts("detail"),
    optionSketches: texts("sketch"),
    optionImages: texts("image"),
    optionAudio: texts("audio"),
    optionPrices: options.some((one) => one.price)
      ? options.map((one) => BigInt(Math.round((one.price ?? 0) * 1e6)))
      : [],
  };
}

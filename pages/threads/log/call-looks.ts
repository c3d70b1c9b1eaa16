import type { ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

interface CallLook {
  /**
   * In a chat: a step among those that fold, a line of its own once it has worked, or what it asks and offers, beside
   * which a failure tells the person nothing.
   */
  readonly chat: "step" | "line" | "offer";
  /** In a task's log and on its card: a step, a card of its own, or nothing. */
  readonly log: "step" | "card" | "nothing";
  /** Its row shows what it answered. */
  readonly readsAnswer?: true;
}

/** Calls of which nothing is known but their step. */
const plain: CallLook = { chat: "step", log: "step" };

const looks = {
  question: { chat: "offer", log: "nothing", readsAnswer: true },
  replies: { chat: "offer", log: "step" },
  planOffer: { chat: "offer", log: "step" },
  finish: { chat: "step", log: "nothing" },
  hidden: { chat: "step", log: "nothing" },
  work: { chat: "step", log: "card" },
  memory: { chat: "line", log: "step", readsAnswer: true },
  space: { chat: "line", log: "step", readsAnswer: true },
} satisfies Readonly<Record<NonNullable<ToolCall["shown"]["case"]>, CallLook>>;

/** How a call shows, by what the service says that it is. */
export function callLook(call: Pick<ToolCall, "shown"> | undefined): CallLook {
  return call?.shown.case ? looks[call.shown.case] : plain;
}

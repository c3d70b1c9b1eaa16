import type { Entry, PlanOffer, ToolCall, Turn } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isTurnActive } from "../model/turns.ts";
import type { ReplyOffer } from "../sending/contexts.ts";
import { callLook } from "./call-looks.ts";
import { type CallStanding, callStandings } from "./call-standing.ts";

/** What the log tells about the agent's calls. */
export interface CallFacts {
  readonly standings: ReadonlyMap<string, CallStanding>;
  /** The results that rows read: failures, and answers to calls with a row of their own. */
  readonly texts: ReadonlyMap<string, string>;
  readonly logged: ReadonlyMap<string, ToolCall>;
  /** The plan to offer under an agent's message. */
  readonly plans: ReadonlyMap<string, PlanOffer>;
  /** The failures that a turn got over: the calls' ids in order, with spaces between, so that the same calls are the same value. */
  readonly quiet: string;
  /** The last question of the current turn; empty when it asked none. */
  readonly lastAsk: string;
  readonly offer: ReplyOffer | undefined;
  /** The turn is active. */
  readonly live: boolean;
}

/** An offer stands under the last thing that the agent said with it. */
interface Standing<Offer> {
  readonly callId: string;
  readonly offer: Offer;
  readonly under: string;
}

export function collectCallFacts(
  entries: readonly Entry[],
  /** The session's newest. */
  turn: Pick<Turn, "id" | "state" | "waitingOn"> | undefined,
  /** The calls that are known to run. */
  running: readonly { readonly callId: string }[],
): CallFacts {
  const standings = callStandings(entries, turn, running);
  const texts = new Map<string, string>();
  const logged = new Map<string, ToolCall>();
  const plans = new Map<string, Standing<PlanOffer>>();
  const failed = new Map<string, string>();
  const failedTurns = new Set<string>();
  let lastAsk = "";
  let offer: Standing<Omit<ReplyOffer, "under">> | undefined;

  for (const entry of entries) {
    const { body } = entry;
    if (body.case === "turnOutcome" && body.value.outcome === "failed") failedTurns.add(entry.turnId);
    if (body.case === "toolResult") {
      const { callId, text, error } = body.value;
      if (error || callLook(logged.get(callId)).readsAnswer) texts.set(callId, text);
      if (standings.get(callId) === "failed") failed.set(callId, entry.turnId);
    }
    if (body.case !== "message") continue;
    const { role, messageId, text, toolCalls } = body.value;
    if (role !== "agent" || offer?.offer.turnId !== entry.turnId) offer = undefined;
    if (role !== "agent") continue;
    const isText = text.trim() !== "";
    const plan = plans.get(entry.turnId);
    if (isText && plan) plans.set(entry.turnId, { ...plan, under: messageId });
    if (isText && offer) offer = { ...offer, under: messageId };
    for (const call of toolCalls) {
      logged.set(call.id, call);
      const { id: callId, shown } = call;
      if (shown.case === "question" && entry.turnId === turn?.id) lastAsk = callId;
      if (shown.case === "planOffer")
        plans.set(entry.turnId, { callId, offer: shown.value, under: messageId });
      if (shown.case === "replies") {
        const { replies } = shown.value;
        offer = { callId, offer: { callId, turnId: entry.turnId, replies }, under: messageId };
      }
    }
  }

  const isGranted = ({ callId }: { readonly callId: string }): boolean => standings.get(callId) === "done";
  return {
    standings,
    texts,
    logged,
    plans: new Map([...plans.values()].filter(isGranted).map((plan) => [plan.under, plan.offer])),
    quiet: [...failed]
      .flatMap(([callId, turnId]) => (failedTurns.has(turnId) ? [] : callId))
      .toSorted()
      .join(" "),
    lastAsk,
    offer: offer && isGranted(offer) ? { ...offer.offer, under: offer.under } : undefined,
    live: isTurnActive(turn?.state),
  };
}

import {
  type ClosedUi,
  type Entry,
  type PresentedUi,
  StepKind,
  type View,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { messageOf } from "./entry-texts.ts";
import { isSamePage } from "./page-versions.ts";

/** The pages of a conversation, where its log shows them. */
export interface AgentPages {
  /** Questions that were answered in a page, by the call that asked. */
  readonly answered: ReadonlyMap<string, ClosedUi>;
  /** The path of each page that the agent presented, by the last call that did. */
  readonly cards: ReadonlyMap<string, string>;
  /** All that the chat and its tasks presented. */
  readonly presented: readonly PresentedUi[];
}

export const noAgentPages: AgentPages = { answered: new Map(), cards: new Map(), presented: [] };

export function agentPagesOf(
  entries: readonly Entry[],
  { closedUis, presentedUis }: Pick<View, "closedUis" | "presentedUis">,
  sessionId: string,
): AgentPages {
  const own = presentedUis.filter((one) => one.sessionId === sessionId);
  const shown = new Map<string, string>();
  for (const entry of own.length > 0 ? entries : [])
    for (const { id, step } of messageOf(entry)?.toolCalls ?? []) {
      const page = step?.kind === StepKind.SHOW && own.find(({ path }) => isSamePage(path, step.path));
      if (page) shown.set(page.path, id);
    }
  return {
    answered: new Map(closedUis.map((page) => [page.callId, page])),
    cards: new Map([...shown].map(([path, callId]) => [callId, path])),
    presented: presentedUis,
  };
}

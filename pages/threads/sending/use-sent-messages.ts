import { useEffect, useMemo, useState } from "react";
import type { Entry, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useDraft } from "../data/drafts.ts";
import { loggedMessageIds } from "../logged-messages.ts";
import { type Thread, useThread } from "../thread.ts";
import { keepUnsent, parseSent, readUnsent, unsentSuffixes } from "./kept-unsent.ts";
import type { SendingPlace, UnsentPage } from "./message-content.ts";
import { heldSubmissions } from "./unlogged-messages.ts";
import {
  type Arrival,
  arrivedMessages,
  filesGone,
  type Outgoing,
  type SentMessage,
  type Shown,
} from "./unsent.ts";

type ClearFiles = (paths: readonly string[]) => void;

/** The messages whose calls this very page hears of. */
const sentHere = new Set<string>();
/** What takes the files of each out of the composer, until it has arrived. */
const clearings = new Map<string, ClearFiles>();

export interface ShownThread {
  readonly view: View | undefined;
  readonly entries: readonly Entry[];
  /** The entries go on to the newest. */
  readonly loaded: boolean;
  readonly earlier: Thread["earlier"];
  /** There is no such thread for this person any more, so nothing can have arrived there. */
  readonly rejected?: boolean;
}

export interface PageMarking {
  /** A message took this along, so that the next one won't. What the person has changed since stays unsent. */
  readonly pageSent?: ((page: UnsentPage) => void) | undefined;
}

/**
 * What this chat has sent and its thread doesn't show in its log. It outlasts the page: whatever was on its way when the
 * page went is either in its thread by now, or comes back into the composer.
 */
export function useSentMessages(chat: SendingPlace & ShownThread & PageMarking): readonly SentMessage[] {
  const { workspaceId, draftKey, pageSent } = chat;
  const [kept] = useDraft(draftKey + unsentSuffixes.sent);
  const messages = useMemo(() => parseSent(kept), [kept]);
  // What the service had when the chat was opened shows in its thread, or somebody has taken it back.
  const [ours] = useState((): Shown["ours"] => {
    const taken = new Set(
      messages.filter(({ state }) => state === "taken").map(({ requestId }) => requestId),
    );
    return { has: (requestId) => sentHere.has(requestId) && !taken.has(requestId) };
  });
  useArrivals(draftKey, "", messages, { ...chat, ours });
  // Nobody may be looking at a task, so whether a reply has arrived there must be looked up.
  const replies = messages.filter(({ taskId }) => taskId);
  const next =
    replies.find(({ state }) => state === "sending") ??
    replies.findLast(({ state }) => state === "taken") ??
    replies.at(-1);
  const repliedTo = next?.taskId ?? "";
  const task = useThread(workspaceId, repliedTo, false);
  useArrivals(draftKey, repliedTo, repliedTo ? messages : noMessages, { ...task, pageSent, ours });
  return messages;
}

const noMessages: readonly SentMessage[] = [];

/** Compares what went to one thread with what that shows. */
function useArrivals(
  draftKey: string,
  taskId: string,
  messages: readonly SentMessage[],
  thread: ShownThread & PageMarking & Pick<Shown, "ours">,
): void {
  const { view, entries, loaded, earlier, rejected = false, pageSent, ours } = thread;
  useEffect(() => {
    const own = messages.filter((message) => message.taskId === taskId);
    if (!own.length) return;
    const logged = loggedMessageIds(entries);
    const held = new Set(heldSubmissions(view, logged).map(({ requestId }) => requestId));
    const isFurtherUp = own.some(
      ({ requestId, state, after }) =>
        state !== "held" &&
        !held.has(requestId) &&
        !logged.has(requestId) &&
        mayLieFurtherUp(after, entries, earlier),
    );
    if (isFurtherUp && loaded) earlier.load(() => undefined);
    const isCurrent = rejected || (loaded && view !== undefined && !isFurtherUp);
    settle(draftKey, { type: "shown", taskId, logged, held, isCurrent, ours }, pageSent);
  }, [draftKey, taskId, messages, view, entries, loaded, earlier, rejected, pageSent, ours]);
}

/**
 * A long chat opens with its last entries only, and what came in after `after` may lie before them. When those can't be
 * read, it counts as lost: a message that is sent again is the same one.
 */
export function mayLieFurtherUp(
  after: number | undefined,
  entries: readonly Entry[],
  { more, error }: Thread["earlier"],
): boolean {
  const first = Number(entries[0]?.seq ?? 0n);
  return more && !error && (after ?? first) + 1 < first;
}

/** Keeps that messages have arrived, and lets go of what went along with them. */
export function settle(draftKey: string, change: Arrival, pageSent: PageMarking["pageSent"]): void {
  const before = readUnsent(draftKey);
  keepUnsent(draftKey, change);
  for (const message of arrivedMessages(before, change)) {
    clearings.get(message.requestId)?.(filesGone(before, message));
    clearings.delete(message.requestId);
    if (message.page) pageSent?.(message.page);
  }
}

/** A message goes out. `clear` takes its files out of the composer once it has arrived. */
export function sendOut(draftKey: string, message: Outgoing, isWritten: boolean, clear: ClearFiles): void {
  sentHere.add(message.requestId);
  clearings.set(message.requestId, clear);
  keepUnsent(draftKey, { type: "send", message, isWritten });
}

/** This very page has sent it, since it was opened. */
export function wasSentHere(requestId: string): boolean {
  return sentHere.has(requestId);
}

/** It shows in its thread, and not in the composer or in a notice. */
export function isOut({ state }: SentMessage): boolean {
  return state !== "failed" && state !== "aside";
}

export function isOnItsWay({ requestId, state }: SentMessage): boolean {
  return state === "sending" && wasSentHere(requestId);
}

/** The page that sent it is gone, so that no answer to it will come. */
export function isLeftBehind({ requestId, state }: SentMessage): boolean {
  return (state === "sending" || state === "aside") && !wasSentHere(requestId);
}

export function isUnsettled(message: SentMessage): boolean {
  return message.state === "failed" || isLeftBehind(message);
}

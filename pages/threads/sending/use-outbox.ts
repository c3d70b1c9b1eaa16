import { useEffect, useMemo } from "react";
import type { Entry, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { withSlash } from "~/pages/base/workspace-path.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { readDraft, useDraft } from "../data/drafts.ts";
import { loggedMessageIds } from "../logged-messages.ts";
import { type Thread, useThread } from "../thread.ts";
import { addAttached, addNotes, dropAttached, readNotes } from "./attached-files.ts";
import { giveBack, giveBackReply, takeOutArrived } from "./composer-texts.ts";
import { changeOutbox, outboxKey, parseOutbox, type SentMessage, settleOutbox } from "./outbox.ts";
import { readReply, setReply } from "./quotes.ts";
import type { SendingPlace, UnsentPage } from "./requests.ts";
import { heldSubmissions } from "./unlogged-messages.ts";

/** The messages that this very page has sent, by request id, each with what takes files out of the composer. */
const sentHere = new Map<string, ClearFiles>();

type ClearFiles = (paths: readonly string[]) => void;

interface Shown {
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
export function useOutbox(chat: SendingPlace & Shown & PageMarking): readonly SentMessage[] {
  const { workspaceId, draftKey, pageSent } = chat;
  const [kept] = useDraft(outboxKey(draftKey));
  const messages = useMemo(() => parseOutbox(kept), [kept]);
  const toChat = useMemo(() => messages.filter(({ taskId }) => !taskId), [messages]);
  useSettledOutbox(draftKey, toChat, chat);
  // Nobody may be looking at a task, so whether a reply has arrived there must be looked up.
  const replies = messages.filter(({ taskId }) => taskId);
  const repliedTo = (replies.find(({ state }) => state === "sending") ?? replies.at(-1))?.taskId ?? "";
  const toTask = useMemo(
    () => messages.filter(({ taskId }) => taskId && taskId === repliedTo),
    [messages, repliedTo],
  );
  useSettledOutbox(draftKey, toTask, { ...useThread(workspaceId, repliedTo, false), pageSent });
  return messages;
}

/** Settles what went to one thread. */
function useSettledOutbox(
  draftKey: string,
  messages: readonly SentMessage[],
  { view, entries, loaded, earlier, rejected = false, pageSent }: Shown & PageMarking,
): void {
  const { more, loading, error, load } = earlier;
  useEffect(() => {
    if (!messages.length) return;
    const logged = loggedMessageIds(entries);
    const held = new Set(heldSubmissions(view, logged).map(({ requestId }) => requestId));
    const first = Number(entries[0]?.seq ?? 0n);
    // A long chat opens with its last entries only, and one that has arrived may lie before them. When those can't be
    // read, it comes back to the composer: sent again, it is the same message.
    const isFurtherUp =
      more &&
      !error &&
      messages.some(({ requestId, state, after = first }) => {
        return state !== "held" && after + 1 < first && !held.has(requestId) && !logged.has(requestId);
      });
    if (isFurtherUp && loaded && !loading) load(() => undefined);
    const isCurrent = rejected || (loaded && view !== undefined && !isFurtherUp);
    const { left, arrived, lost } = settleOutbox(messages, { logged, held, isCurrent, ours: sentHere });
    if (left.length === messages.length && arrived.length + lost.length === 0) return;
    const settled = new Set(messages.map(({ requestId }) => requestId));
    changeOutbox(draftKey, (all) => [...all.filter(({ requestId }) => !settled.has(requestId)), ...left]);
    for (const message of arrived) {
      if (message.state === "failed") {
        takeOutArrived({ draftKey, ...message });
        // Unless the person has begun the next message, which may be for another task.
        if (!readDraft(draftKey) && readReply(draftKey) === message.taskId) setReply(draftKey, "");
        toast.close(failedReplyToast(message.requestId));
      }
      dropFiles(draftKey, message);
      if (message.page) pageSent?.(message.page);
    }
    for (const message of lost) showInComposer(draftKey, message);
  }, [draftKey, messages, view, entries, loaded, more, loading, error, load, rejected, pageSent]);
}

/** The toast that tells of a reply to a task which failed; it goes when the reply has arrived after all. */
export function failedReplyToast(requestId: string): string {
  return `reply:${requestId}`;
}

/** A message goes out. `clear` takes files out of the composer. */
export function sends(draftKey: string, message: Omit<SentMessage, "state">, clear: ClearFiles): void {
  sentHere.set(message.requestId, clear);
  changeOutbox(draftKey, (all) => [...without(all, message.requestId), { ...message, state: "sending" }]);
}

/** The service has taken it. The thread shows a message to the chat next; one to a task appears elsewhere. */
export function hasTaken(draftKey: string, requestId: string): void {
  changeOutbox(draftKey, (all) =>
    all.flatMap((one) => {
      if (one.requestId !== requestId) return one;
      dropFiles(draftKey, one);
      return one.taskId ? [] : { ...one, state: one.state === "held" ? "held" : "taken" };
    }),
  );
}

/** The call failed. Gives false when only its answer got lost, and the thread shows the message all the same. */
export function hasFailed(draftKey: string, requestId: string): boolean {
  let isUnseen = false;
  changeOutbox(draftKey, (all) =>
    all.map((one) => {
      if (one.requestId !== requestId || one.state !== "sending") return one;
      isUnseen = true;
      return { ...one, state: "failed" };
    }),
  );
  return isUnseen;
}

/** The message goes back into the composer with its files, under its id, as it may have arrived after all. */
export function comeBack(draftKey: string, message: Omit<SentMessage, "state">): void {
  sentHere.delete(message.requestId);
  changeOutbox(draftKey, (all) => [...without(all, message.requestId), { ...message, state: "failed" }]);
  showInComposer(draftKey, message);
}

/** Tells of a message that came back to a chat which nobody was looking at any more. */
export function tellReturn(error: unknown): void {
  toast.error("A message wasn’t sent. It’s back in its chat.", { detail: errorMessage(error) });
}

function showInComposer(draftKey: string, message: Omit<SentMessage, "state">): void {
  addAttached(draftKey, message.attachments.map(withSlash));
  addNotes(draftKey, message.notes);
  if (message.taskId) giveBackReply({ draftKey, ...message });
  else giveBack({ draftKey, ...message });
}

export function forget(draftKey: string, requestId: string): void {
  changeOutbox(draftKey, (all) => without(all, requestId));
}

export function isOnItsWay({ requestId, state }: SentMessage): boolean {
  return state === "sending" && sentHere.has(requestId);
}

/** It failed, or the page that sent it is gone, so that no answer to it will come. */
export function isUnsettled(message: SentMessage): boolean {
  return message.state === "failed" || (message.state === "sending" && !isOnItsWay(message));
}

function without(all: readonly SentMessage[], requestId: string): readonly SentMessage[] {
  return all.filter((one) => one.requestId !== requestId);
}

/** Takes the files of a message out of the composer, but for those on which the person has changed the notes since. */
function dropFiles(draftKey: string, { requestId, attachments, notes }: SentMessage): void {
  const now = readNotes(draftKey, attachments);
  const paths = attachments.filter(
    (path) => JSON.stringify(now[withSlash(path)]) === JSON.stringify(notes[withSlash(path)]),
  );
  const clear = sentHere.get(requestId);
  if (clear) clear(paths);
  else dropAttached(draftKey, paths.map(withSlash));
  // Only once: what the person attaches from now on belongs to the next message.
  if (clear) sentHere.set(requestId, () => undefined);
}

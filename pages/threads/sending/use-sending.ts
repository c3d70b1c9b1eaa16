import { useMutation } from "@tanstack/react-query";
import { use, useEffect, useEffectEvent, useMemo } from "react";
import { AnalyticsFileKind } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import type { FileAnnotations, Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isConnectionLost } from "~/pages/api/errors.ts";
import { useNetworkReturn } from "~/pages/api/use-network-return.ts";
import { trackEvent } from "~/pages/base/analytics/analytics.ts";
import { exportKindOfMime } from "~/pages/base/analytics/screens.ts";
import { askFilesPlace } from "~/pages/base/files-place.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { lastSeq, loggedMessageIds } from "../logged-messages.ts";
import { isAsked, isTurnActive, isTurnBusy } from "../model/turns.ts";
import { SessionClientContext } from "../session-client.ts";
import type { ReplyOffer, StandingOffer, SubmissionChange } from "./contexts.ts";
import { keepUnsent, readUnsent, tellFailure, tellReturn } from "./kept-unsent.ts";
import { isSameMessage, type MessageContent, type SendingPlace, type UnsentPage } from "./message-content.ts";
import { postMessage, type SendRequest } from "./post-message.ts";
import { joinQuotes } from "./quotes.ts";
import { type AskedChange, type UnloggedMessage, unloggedMessages } from "./unlogged-messages.ts";
import { notesOn, type Outgoing } from "./unsent.ts";
import { useHeldChanges } from "./use-held-changes.ts";
import {
  isOnItsWay,
  isOut,
  isUnsettled,
  type PageMarking,
  sendOut,
  settle,
  type ShownThread,
  useSentMessages,
} from "./use-sent-messages.ts";
import { type TakeBackPage, type TakenBackNotice, useTakenBack } from "./use-taken-back.ts";

/** The files of the composer that go along with a message. */
interface ComposedFiles {
  readonly references: readonly { readonly path?: string }[];
  readonly messageAnnotations: readonly FileAnnotations[];
  /** Takes these out again, and leaves what was added since. */
  readonly clear: (paths: readonly string[]) => void;
}

export interface ComposedMessage {
  readonly typed: string;
  readonly files: ComposedFiles;
  readonly quotes: readonly string[];
  readonly dictated: boolean;
  /** The task it answers; empty for the chat. */
  readonly taskId: string;
}

interface SendingChat extends SendingPlace, ShownThread, PageMarking {
  /** The newest copy, with its turn. */
  readonly session: Session;
  /** Why the thread can't be followed right now; empty while it can. */
  readonly streamError?: string;
  /** The session and its tasks. */
  readonly threads: readonly Session[];
  /** Looks up what the person left unsent in the agent pages that a session presents. */
  readonly unsentPage?: (sessionId: string) => UnsentPage | undefined;
  readonly takeBackPage?: TakeBackPage;
  /** Right before a message goes to the chat. */
  readonly onSend?: () => void;
  /** Right after a message went off to a task. */
  readonly onReply?: (taskId: string) => void;
}

/** A message that the person wrote, or took from what the agent had suggested. */
interface Written extends SendRequest {
  /** The call that suggested it; empty for what the person wrote. */
  readonly offered: string;
}

/** Under which other views find the replies to tasks that are on their way. */
export const taskReplyMutationKey = ["task-reply"] as const;

/** What goes out from one thread, and all that the person can do about it. */
export interface Sending {
  /** The person's messages that aren't in the log. */
  readonly unlogged: readonly UnloggedMessage[];
  /** What was asked to be done with those that wait at the service, by their ids there. */
  readonly changes: ReadonlyMap<string, AskedChange>;
  /** A message is on its way to the chat. */
  readonly sending: boolean;
  /** The composer must wait: what it holds is going out. */
  readonly busy: boolean;
  /** Whether the next message waits for a turn to end: that of the task it answers, or else the chat's. */
  readonly willQueue: (taskId: string) => boolean;
  readonly stopping: boolean;
  /** Why the last message, stop or change failed. */
  readonly error: Error | null;
  readonly clearError: () => void;
  readonly removed: TakenBackNotice | undefined;
  readonly submitThreadMessage: (message: ComposedMessage) => void;
  readonly stopTurn: () => void;
  readonly changeSubmission: (submissionId: string, change: SubmissionChange) => void;
  /** The way to take an offer, while nothing of the person's has followed it. */
  readonly replyTo: (offer: ReplyOffer | undefined) => StandingOffer | undefined;
}

/** Sends what the person writes in one thread, and knows every message of theirs that isn't in the log. */
export function useSending(chat: SendingChat): Sending {
  const { workspaceId, sessionId, draftKey, session, view, entries, streamError = "" } = chat;
  const { turn } = session;
  const client = use(SessionClientContext);
  const sent = useSentMessages(chat);
  const isHere = useIsHere();

  const delivery = {
    mutationFn: ({ offered, ...request }: Written) =>
      postMessage(client, request, offered ? { suggestionCallId: offered } : {}),
    onSuccess: (_: void, { place, message: { requestId } }: Written) =>
      settle(place.draftKey, { type: "taken", requestId }, chat.pageSent),
    onError: (error: Error, { place, message: { requestId, taskId } }: Written) => {
      keepUnsent(place.draftKey, { type: "failed", requestId });
      if (taskId && isHere.current) tellFailure(place.draftKey, requestId, error);
      // A composer that shows the words takes that back at once. It may be behind the files.
      else tellReturn(place.draftKey, requestId, error);
    },
  };
  const send = useMutation(delivery);
  const reply = useMutation({ ...delivery, mutationKey: taskReplyMutationKey });
  const stop = useMutation({
    mutationFn: (turnId: string) => client.abortTurn({ workspaceId, turnId }),
  });
  const clearSendErrors = (): void => {
    if (send.isError) send.reset();
    if (stop.isError) stop.reset();
  };
  const place = { workspaceId, sessionId, draftKey };
  const { takeBackPage, pageSent } = chat;
  const takenBack = useTakenBack({ place, thread: chat, takeBackPage, pageSent });
  const held = useHeldChanges({
    place,
    thread: chat,
    onTakenBack(message, notes) {
      takenBack.takeBack(message, notes);
      clearSendErrors();
    },
  });
  // That the service can't be reached is no news any more once it can.
  const forgetLost = (): void => {
    for (const request of [send, stop, held]) if (isConnectionLost(request.error)) request.reset();
  };
  useNetworkReturn(forgetLost);
  const onReached = useEffectEvent(forgetLost);
  useEffect(() => {
    if (!streamError) onReached();
  }, [streamError]);

  const { changes } = held;
  const sending = useMemo(() => sent.filter((one) => !one.taskId && isOut(one)), [sent]);
  const unlogged = useMemo(
    () => unloggedMessages({ view, logged: loggedMessageIds(entries), sending, changes }),
    [view, entries, sending, changes],
  );
  const willQueue = (taskId: string): boolean => {
    if (!taskId) return isTurnBusy(turn) && !isAsked(turn, view);
    const task = chat.threads.find(({ id }) => id === taskId);
    return !!task?.turn && task.turn.state !== "terminal" && !task.needsAttention;
  };
  const isSending = unlogged.some(({ status }) => status === "sending");
  const failed = sent.some(
    ({ requestId, state }) => state === "failed" && requestId === send.variables?.message.requestId,
  );

  // That a turn couldn't be stopped is no news any more once it has ended.
  const isAskedToStop = isTurnBusy(turn) && stop.variables === turn?.id;

  /** What a repeat of a message that failed goes on with; any other message starts anew. */
  const takeUp = (content: MessageContent, taskId: string) => {
    const unsent = readUnsent(draftKey);
    const again = unsent.sent.find(
      (one) => isUnsettled(one) && one.taskId === taskId && isSameMessage(one, content),
    );
    return {
      ...content,
      taskId,
      notes: notesOn(unsent, content.attachments),
      requestId: again?.requestId ?? crypto.randomUUID(),
      viewing: again ? again.viewing : askFilesPlace(),
      after: again ? again.after : lastSeq(entries),
      page: again ? again.page : chat.unsentPage?.(taskId || sessionId),
    };
  };
  /** With what went wrong before, the person is done. */
  const goOut = (message: Outgoing, offered: string, clear: ComposedFiles["clear"]): void => {
    clearSendErrors();
    held.reset();
    sendOut(draftKey, message, !offered, clear);
    (message.taskId ? reply : send).mutate({ place, message, offered });
  };

  return {
    unlogged,
    changes,
    sending: isSending,
    busy: sent.some(isOnItsWay),
    willQueue,
    stopping: !!turn?.aborting || (stop.isPending && isAskedToStop),
    error: (failed ? send.error : null) ?? (isAskedToStop ? stop.error : null) ?? held.error,
    clearError: () => {
      clearSendErrors();
      held.reset();
    },
    removed: takenBack.notice,

    submitThreadMessage({ typed, files, quotes, dictated, taskId }) {
      if (readUnsent(draftKey).sent.some(isOnItsWay)) return;
      const attachments = files.references.flatMap(({ path }) => path ?? []);
      if (!typed.trim() && !files.references.length) return;
      const annotations = files.messageAnnotations;
      const content = { text: joinQuotes(quotes, typed), attachments, annotations };
      if (!taskId) chat.onSend?.();
      const message = { ...takeUp(content, taskId), typed, quotes, queue: willQueue(taskId) };
      if (!taskId) trackSent(sessionId, message, dictated);
      goOut(message, "", files.clear);
      if (taskId) chat.onReply?.(taskId);
    },

    stopTurn() {
      if (turn && isTurnBusy(turn)) stop.mutate(turn.id);
    },

    changeSubmission(submissionId, change) {
      const message = unlogged.find(({ id }) => id === submissionId);
      if (message) held.changeSubmission(message, change);
    },

    replyTo(offer) {
      if (!offer || isTurnActive(turn?.state) || isSending || view?.submissions.length) return undefined;
      return {
        ...offer,
        workspaceId,
        send: (text: string): void => {
          if (readUnsent(draftKey).sent.some(isOnItsWay)) return;
          const content = { text, attachments: [], annotations: [] };
          const message = { ...takeUp(content, ""), typed: "", quotes: [], queue: willQueue("") };
          trackSent(sessionId, message, false);
          goOut(message, offer.callId, () => undefined);
        },
      };
    },
  };
}

function trackSent(sessionId: string, { requestId, text, attachments }: Outgoing, dictated: boolean): void {
  const kinds = attachments.map(exportKindOfMime);
  const countOf = (kind: AnalyticsFileKind): number => kinds.filter((one) => one === kind).length;
  const images = countOf(AnalyticsFileKind.IMAGE);
  const videos = countOf(AnalyticsFileKind.VIDEO);
  const value = {
    requestId,
    characters: text.length,
    imageAttachments: images,
    videoAttachments: videos,
    fileAttachments: kinds.length - images - videos,
    dictated,
  };
  trackEvent({ case: "messageSent", value }, { sessionId });
}

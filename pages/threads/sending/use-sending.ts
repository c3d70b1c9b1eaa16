import { useMutation } from "@tanstack/react-query";
import { use, useMemo } from "react";
import { AnalyticsFileKind } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import type { Entry, FileAnnotations, Session, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { trackEvent } from "~/pages/base/analytics/analytics.ts";
import { exportKindOfMime } from "~/pages/base/analytics/screens.ts";
import { askFilesPlace } from "~/pages/base/files-place.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { loggedMessageIds } from "../logged-messages.ts";
import { isAsked, isTurnActive, isTurnBusy } from "../model/turns.ts";
import { SessionClientContext } from "../session-client.ts";
import type { Thread } from "../thread.ts";
import { readNotes } from "./attached-files.ts";
import { giveBack, giveBackReply, takeOut, takeOutReply } from "./composer-texts.ts";
import type { ReplyOffer, SubmissionChange } from "./contexts.ts";
import { type TakeBackPage, useHeldMessages } from "./held-messages.ts";
import { lastSeq, readOutbox } from "./outbox.ts";
import { postMessage } from "./post-message.ts";
import { joinQuotes } from "./quotes.ts";
import {
  isSameMessage,
  type ChatRequest,
  type MessageContent,
  type SendingPlace,
  type TaskReplyRequest,
  type UnsentPage,
} from "./requests.ts";
import { unloggedMessages } from "./unlogged-messages.ts";
import {
  failedReplyToast,
  forget,
  hasFailed,
  hasTaken,
  isOnItsWay,
  isUnsettled,
  type PageMarking,
  sends,
  tellReturn,
  useOutbox,
} from "./use-outbox.ts";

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

interface SendingChat extends SendingPlace, PageMarking {
  /** The newest copy, with its turn. */
  readonly session: Session;
  readonly view: View | undefined;
  readonly entries: readonly Entry[];
  /** The entries go on to the newest. */
  readonly loaded: boolean;
  readonly earlier: Thread["earlier"];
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

/** Under which other views find the replies to tasks that are on their way. */
export const taskReplyMutationKey = ["task-reply"] as const;

export type Sending = ReturnType<typeof useSending>;

/** Sends what the person writes in one thread, and knows every message of theirs that isn't in the log. */
export function useSending(chat: SendingChat) {
  const { workspaceId, sessionId, draftKey, session, view, entries } = chat;
  const { turn } = session;
  const client = use(SessionClientContext);
  const outbox = useOutbox(chat);
  const isHere = useIsHere();

  const taken = ({ draftKey: from, requestId, page }: ChatRequest | TaskReplyRequest): void => {
    hasTaken(from, requestId);
    if (page) chat.pageSent?.(page);
  };
  const send = useMutation({
    mutationFn: (request: ChatRequest) =>
      postMessage(client, request, request.offered ? { suggestionCallId: request.offered } : {}),
    onSuccess: (_, request) => taken(request),
    onError: (error, request) => {
      if (!hasFailed(request.draftKey, request.requestId)) return;
      if (!request.offered) giveBack(request);
      if (!isHere.current) tellReturn(error);
    },
  });
  const reply = useMutation({
    mutationKey: taskReplyMutationKey,
    mutationFn: (request: TaskReplyRequest) => postMessage(client, { ...request, sessionId: request.taskId }),
    onSuccess: (_, request) => taken(request),
    onError: (error, request) => {
      if (!hasFailed(request.draftKey, request.requestId)) return;
      giveBackReply(request);
      toast.error(errorMessage(error), { id: failedReplyToast(request.requestId) });
    },
  });
  const stop = useMutation({
    mutationFn: (turnId: string) => client.abortTurn({ workspaceId, turnId }),
  });
  const clearSendErrors = (): void => {
    if (send.isError) send.reset();
    if (stop.isError) stop.reset();
  };
  const place = { workspaceId, sessionId, draftKey };
  const held = useHeldMessages({
    place,
    view,
    entries,
    takeBackPage: chat.takeBackPage,
    pageSent: chat.pageSent,
    withdrawn: clearSendErrors,
  });
  const { changes } = held;
  const sending = useMemo(
    () => outbox.filter(({ taskId, state }) => !taskId && state !== "failed"),
    [outbox],
  );
  const unlogged = useMemo(
    () => unloggedMessages({ view, logged: loggedMessageIds(entries), sending, changes }),
    [view, entries, sending, changes],
  );
  const willQueue = isTurnBusy(turn) && !isAsked(turn, view);
  const isSending = unlogged.some(({ status }) => status === "sending");

  const isBusy = outbox.some(isOnItsWay);
  const failed = outbox.find(({ requestId, state }) => {
    return state === "failed" && requestId === send.variables?.requestId;
  });

  const sendChatMessage = (request: ChatRequest): void => {
    const { requestId, text, attachments, dictated, offered, typed } = request;
    sends(draftKey, { ...messageOf(request), taskId: "", typed: offered ? "" : typed }, request.clear);
    if (!offered) takeOut(request);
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
    send.mutate(request);
  };

  /** What a repeat of a message that failed goes on with; any other message starts anew. */
  const takeUp = (content: MessageContent, taskId: string, offered = "") => {
    const all = readOutbox(draftKey);
    const again = all.find((one) => isUnsettled(one) && one.taskId === taskId && isSameMessage(one, content));
    // A suggested reply leaves in the composer what had failed, and that may have arrived after all.
    if (!offered)
      for (const { requestId, state, taskId: to } of all)
        if (state === "failed" && !to === !taskId) forget(draftKey, requestId);
    return {
      requestId: again?.requestId ?? crypto.randomUUID(),
      viewing: again ? again.viewing : askFilesPlace(),
      after: again ? again.after : lastSeq(entries),
      page: again ? again.page : chat.unsentPage?.(taskId || sessionId),
    };
  };

  return {
    unlogged,
    changes,
    /** A message is on its way to the chat. */
    sending: isSending,
    /** The composer must wait: what it holds is going out. */
    busy: isBusy,
    /** The next message waits for the turn to end. */
    willQueue,
    stopping: !!turn?.aborting || (stop.isPending && stop.variables === turn?.id),
    /** Why the last message, stop or change failed. */
    error: (failed && send.error) ?? stop.error ?? held.changeError,
    clearError: () => {
      clearSendErrors();
      held.clearChangeError();
    },
    removed: held.removed,

    submitThreadMessage({ typed, files, quotes, dictated, taskId }: ComposedMessage): void {
      if (readOutbox(draftKey).some(isOnItsWay)) return;
      const attachments = files.references.flatMap(({ path }) => path ?? []);
      if (!typed.trim() && !files.references.length) return;
      const annotations = files.messageAnnotations;
      const content = { text: joinQuotes(quotes, typed), attachments, annotations };
      const written = { ...place, ...content, typed, quotes, clear: files.clear };
      if (!taskId) {
        chat.onSend?.();
        sendChatMessage({ ...written, ...takeUp(content, ""), queue: willQueue, dictated, offered: "" });
        return;
      }
      const task = chat.threads.find(({ id }) => id === taskId);
      const request: TaskReplyRequest = {
        ...written,
        ...takeUp(content, taskId),
        taskId,
        queue: !!task?.turn && task.turn.state !== "terminal" && !task.needsAttention,
      };
      sends(draftKey, { ...messageOf(request), taskId }, request.clear);
      takeOutReply(draftKey);
      reply.mutate(request);
      chat.onReply?.(taskId);
    },

    stopTurn(): void {
      if (turn && isTurnBusy(turn)) stop.mutate(turn.id);
    },

    changeSubmission(submissionId: string, change: SubmissionChange): void {
      const message = unlogged.find(({ id }) => id === submissionId);
      if (message) held.changeSubmission(message, change);
    },

    /** The way to take an offer, while nothing of the person's has followed it. */
    replyTo(offer: ReplyOffer | undefined) {
      if (!offer || isTurnActive(turn?.state) || isSending || view?.submissions.length) return undefined;
      return {
        ...offer,
        workspaceId,
        send: (text: string): void => {
          if (readOutbox(draftKey).some(isOnItsWay)) return;
          const content = { text, attachments: [], annotations: [] };
          sendChatMessage({
            ...place,
            ...content,
            ...takeUp(content, "", offer.callId),
            typed: text,
            quotes: [],
            queue: willQueue,
            dictated: false,
            offered: offer.callId,
            clear: () => undefined,
          });
        },
      };
    },
  };
}

/** What is kept of a request until the thread shows its message. */
function messageOf({
  draftKey,
  requestId,
  text,
  attachments,
  annotations,
  queue,
  viewing,
  after,
  page,
  typed,
  quotes,
}: ChatRequest | TaskReplyRequest) {
  const notes = readNotes(draftKey, attachments);
  return { requestId, text, attachments, annotations, notes, queue, viewing, after, page, typed, quotes };
}

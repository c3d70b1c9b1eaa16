import { ConnectError, createClient, type Transport } from "@connectrpc/connect";
import { errorCode, isFromService } from "~/packages/agreed/retry-after.ts";
import { NotificationService } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { type Clock, pause } from "~/packages/engine/clock.ts";
import type {
  BannerAction,
  NotificationFailedMessage,
  UnsentReplyMessage,
} from "~/src/shared/engine-messages.ts";
import type { Log } from "~/src/shared/log.ts";
import { offerOf } from "~/src/shared/notification-kinds.ts";

/** Refusals whose own words tell the person what to do. */
const toldReasons = ["insufficient_funds", "storage_full", "plan_required", "account_restricted"];

/** How long to wait before each repetition while the connection is away. */
const pausesMs = [1000, 4000, 10_000];
/** Whoever gets no answer has their words back, or can decide in the chat, before they have forgotten. */
const patienceMs = 15_000;
const soon = { timeoutMs: 10_000 };

/** Carries out what people do with a banner: allow, deny or reply. */
export function bannerAnswers(
  api: Transport,
  report: (message: NotificationFailedMessage | UnsentReplyMessage) => void,
  log: Log,
  clock: Clock,
): (action: BannerAction, id: string, person: AbortSignal) => Promise<void> {
  const sessions = createClient(SessionService, api);
  const notifications = createClient(NotificationService, api);

  /** The call that carries it out. The service, which may have acted without an answer, does nothing twice. */
  const callFor = (action: BannerAction, requestId: string): (() => Promise<unknown>) => {
    const { id, kind, session: sessionId, subject, workspace: workspaceId } = action.banner;
    if (action.verb !== "reply") {
      const decision = { workspaceId, approvalId: subject, approve: action.verb === "allow" };
      return () => sessions.decideApproval(decision, soon);
    }
    if (offerOf(kind).answers) {
      const answer = { workspaceId, questionId: subject, answer: action.text };
      return () => sessions.answerQuestion(answer, soon);
    }
    const message = { workspaceId, sessionId, requestId, text: action.text };
    return async () => {
      await sessions.sendMessage(message, soon);
      await notifications
        .markRead({ ids: [id] })
        .catch((error: unknown) => log("notifications:read", { error: String(error) }));
    };
  };

  return async (action, id, person) => {
    const { banner, verb } = action;
    const call = callFor(action, id);
    const begunAt = clock.now();
    let failure = await failureOf(call);
    let isAgain = false;
    for (const pauseMs of pausesMs) {
      if (!failure || isFromService(failure) || clock.now() - begunAt > patienceMs) break;
      await pause(clock, pauseMs, person);
      if (person.aborted) return;
      failure = await failureOf(call);
      isAgain = true;
    }
    // Nothing is sent by, or given back to, whoever signed in meanwhile.
    if (!failure || person.aborted) return;
    void log("notifications:action", { verb, error: String(failure) });
    const code = errorCode(failure) ?? "";
    const isHandled = code === "not_pending";
    // The chat drops it if it was this very answer that closed the question.
    if (verb === "reply") report({ type: "unsent-reply", link: banner.link, reply: action.text });
    if (isHandled && isAgain) return;
    report({
      type: "notification-failed",
      banner,
      handled: isHandled,
      ...(toldReasons.includes(code) && { reason: failure.rawMessage }),
    });
  };
}

function failureOf(call: () => Promise<unknown>): Promise<ConnectError | undefined> {
  return call().then(
    () => undefined,
    (error: unknown) => ConnectError.from(error),
  );
}

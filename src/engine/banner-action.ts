/*
 * Turns an action on a banner into a call to the session service, and reports back only when that
 * fails. The returned function hands the action to `carryOut`, which picks the call by verb and
 * kind, and `deliver` makes it, at most twice. Errors from there end up in the log and in one
 * report instead of rejecting the promise.
 */
import { ConnectError, createClient, type Transport } from "@connectrpc/connect";
import { randomUUID } from "node:crypto";
import { NotificationService } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { errorCode } from "~/packages/engine/retry-after.ts";
import type { Clock } from "~/packages/engine/retry-hold.ts";
import type { BannerAction, NotificationFailedMessage } from "~/src/shared/engine-messages.ts";
import type { Log } from "~/src/shared/log.ts";

/** Refusals whose own words tell the person what to do. */
const toldReasons = ["insufficient_funds", "storage_full", "plan_required", "account_restricted"];

const repeatAfterMs = 1000;

/** Carries out what people do with a banner: allow, deny or reply. */
export function bannerActions(
  api: Transport,
  report: (message: NotificationFailedMessage) => void,
  log: Log,
  clock: Clock,
): (action: BannerAction) => Promise<void> {
  const sessions = createClient(SessionService, api);
  const notifications = createClient(NotificationService, api);

  /** Calls again when the connection broke: the service, which may have acted, does nothing twice. */
  const deliver = async (call: () => Promise<unknown>): Promise<void> => {
    try {
      await call();
    } catch (error) {
      // Fetch rejects with a TypeError when the connection fails. Any other error is passed on
      // without a second try.
      if (!(error instanceof ConnectError && error.cause instanceof TypeError)) throw error;
      await new Promise<void>((resolve) => void clock.after(repeatAfterMs, resolve));
      await call().catch((refusal: unknown) => {
        // On the repeat this means that the first call may have arrived, so it counts as done.
        // From a first call the same code is still thrown.
        if (errorCode(refusal) !== "not_pending") throw refusal;
      });
    }
  };

  const carryOut = async (action: BannerAction): Promise<void> => {
    const { id, kind, session: sessionId, subject, workspace: workspaceId } = action.banner;
    if (action.verb !== "reply") {
      const decision = { workspaceId, approvalId: subject, approve: action.verb === "allow" };
      await deliver(() => sessions.decideApproval(decision));
    } else if (kind === "question") {
      const answer = { workspaceId, questionId: subject, answer: action.text };
      await deliver(() => sessions.answerQuestion(answer));
    } else {
      // The request ID is made once, outside the repeated call, so both tries carry the same one
      // and can be recognized as one message.
      const message = { workspaceId, sessionId, requestId: randomUUID(), text: action.text };
      await deliver(() => sessions.sendMessage(message));
      // By now the message is sent, so a failure here is only logged: reporting it would hand back
      // a reply that did arrive.
      await notifications
        .markRead({ ids: [id] })
        .catch((error: unknown) => log("notifications:read", { error: String(error) }));
    }
  };

  return async (action) => {
    try {
      await carryOut(action);
    } catch (error) {
      void log("notifications:action", { verb: action.verb, error: String(error) });
      const code = errorCode(error) ?? "";
      // A reply refused with "storage_full" goes back with the reason and its text; one refused
      // with "not_pending" has neither, only `handled`.
      const isHandled = code === "not_pending";
      report({
        type: "notification-failed",
        banner: action.banner,
        handled: isHandled,
        ...(toldReasons.includes(code) && { reason: ConnectError.from(error).rawMessage }),
        ...(action.verb === "reply" && !isHandled && { reply: action.text }),
      });
    }
  };
}

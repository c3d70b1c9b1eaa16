import { ConnectError, createClient, type Transport } from "@connectrpc/connect";
import { randomUUID } from "node:crypto";
import { NotificationService } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { errorCode } from "~/packages/engine/retry-after.ts";
import type { BannerAction, NotificationFailedMessage } from "~/src/shared/engine-messages.ts";
import type { Log } from "~/src/shared/log.ts";

/** Refusals whose own words tell the person what to do. */
const toldReasons = ["insufficient_funds", "storage_full", "plan_required", "account_restricted"];

/** Carries out what people do with a banner: allow, deny or reply. */
export function bannerActions(
  api: Transport,
  report: (message: NotificationFailedMessage) => void,
  log: Log,
): (action: BannerAction) => Promise<void> {
  const sessions = createClient(SessionService, api);
  const notifications = createClient(NotificationService, api);

  const carryOut = async (action: BannerAction): Promise<void> => {
    const { id, kind, session: sessionId, subject, workspace: workspaceId } = action.banner;
    if (action.verb !== "reply") {
      await sessions.decideApproval({ workspaceId, approvalId: subject, approve: action.verb === "allow" });
    } else if (kind === "question") {
      await sessions.answerQuestion({ workspaceId, questionId: subject, answer: action.text });
    } else {
      await sessions.sendMessage({ workspaceId, sessionId, requestId: randomUUID(), text: action.text });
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
      report({
        type: "notification-failed",
        banner: action.banner,
        handled: code === "not_pending",
        ...(toldReasons.includes(code) && { reason: ConnectError.from(error).rawMessage }),
      });
    }
  };
}

/*
 * Settles the questions and approvals that the threads of a workspace wait on. Both methods search
 * the caller's threads for the id, pass the match to a closing function, and refuse with the same
 * error code when nothing is pending.
 */
import { Code, type ConnectError, type ServiceImpl } from "@connectrpc/connect";
import type { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { threadsOf } from "../agent/access.ts";
import { closeApproval, closeQuestion, hasExpired } from "../agent/asks.ts";
import { workspaceMemberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { refusal } from "../refusal.ts";

type AskMethods = Pick<ServiceImpl<typeof SessionService>, "answerQuestion" | "decideApproval">;

/** What the agent asks, and what people answer. */
export function askMethods(cloud: Cloud): AskMethods {
  return {
    answerQuestion({ workspaceId, questionId, answer, value, dismiss }, context) {
      for (const thread of threadsOf(cloud, workspaceMemberOf(cloud, context, workspaceId))) {
        const question = thread.view.questions.find((one) => one.id === questionId);
        if (!question) continue;
        // A value alone counts as an answer, and dismissing needs none. The refusal comes before
        // closeQuestion, so the question stays open.
        if (!dismiss && !answer.trim() && value === undefined)
          throw refusal(Code.InvalidArgument, "Write an answer first, or skip the question.");
        closeQuestion(
          cloud,
          thread,
          question,
          dismiss ? "skipped" : "answered",
          dismiss ? "" : answer,
          value,
        );
        return {};
      }
      throw notPending("This question has been answered already.");
    },

    decideApproval({ workspaceId, approvalId, approve, forTask }, context) {
      for (const thread of threadsOf(cloud, workspaceMemberOf(cloud, context, workspaceId))) {
        const approval = thread.view.approvals.find((one) => one.id === approvalId);
        if (!approval) continue;
        // Leaving the loop here gives an expired approval the same refusal as one that can't be
        // found.
        if (hasExpired(cloud, approval)) break;
        // The kind is remembered on the thread only if the request itself permits that. A denial
        // adds nothing, even with forTask set.
        if (approve && forTask && approval.allowForTask)
          thread.allowed = [...thread.allowed, String(approval.card?.kind)];
        closeApproval(cloud, thread, approval, approve ? "approved" : "denied");
        return {};
      }
      throw notPending("This request is no longer waiting for an answer.");
    },
  };
}

function notPending(message: string): ConnectError {
  return refusal(Code.FailedPrecondition, message, { errorCode: "not_pending" });
}

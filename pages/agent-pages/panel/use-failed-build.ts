import { useState } from "react";
import type { Turn } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isBuilding } from "~/pages/conversation/live/tabs/page-tab.ts";

interface FailedBuild {
  /** The turn that was last to make the page has failed, or was stopped. */
  readonly failed: boolean;
  /** That turn, when it ended for want of a computer. */
  readonly withoutComputer: string;
}

/** How the making of a page has ended. It stays so, whatever else the agent does, until the page is taken up again. */
export function useFailedBuild(turn: Turn | undefined, path: string): FailedBuild {
  const [last, setLast] = useState({ turnId: "", failed: false, withoutComputer: "" });
  const { id: turnId = "", state, outcome, failureCode } = turn ?? {};
  const hasEnded = state === "terminal" && turnId === last.turnId;
  const failed = hasEnded ? outcome !== "completed" : last.failed;
  const withoutComputer = failed && hasEnded && failureCode === "no_computer" ? turnId : last.withoutComputer;
  const next = isBuilding(turn, path)
    ? { turnId, failed: false, withoutComputer: "" }
    : { turnId: last.turnId, failed, withoutComputer };
  if (next.turnId !== last.turnId || next.failed !== last.failed) setLast(next);
  return next;
}

import { useState } from "react";
import type { Turn } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isSamePage } from "~/pages/threads/log/page-versions.ts";
import { isBuilding } from "~/pages/threads/tabs/page-tab.ts";

interface FailedBuild {
  /** The turn that was last seen to make the page; empty when none was. */
  readonly turnId: string;
  /** The turn that was last to make the page has failed, or was stopped. */
  readonly failed: boolean;
  /** That turn, when it was seen to end for want of a computer. */
  readonly withoutComputer: string;
}

/** How the making of a page has ended. It stays so, whatever else the agent does, until the page is taken up again. */
export function useFailedBuild(turn: Turn | undefined, path: string): FailedBuild {
  const [last, setLast] = useState({ turnId: "", failed: false, withoutComputer: "" });
  const { id: turnId = "", state, outcome, failureCode } = turn ?? {};
  const wasSeen = turnId === last.turnId;
  // A turn that ended before anybody looked still names the page that it was making.
  const wasMaking = wasSeen || (!!turn?.building && isSamePage(turn.building, path));
  const hasEnded = state === "terminal" && wasMaking;
  const failed = hasEnded ? outcome !== "completed" : last.failed;
  const isWithoutComputer = failed && hasEnded && wasSeen && failureCode === "no_computer";
  const withoutComputer = isWithoutComputer ? turnId : last.withoutComputer;
  const next = isBuilding(turn, path)
    ? { turnId, failed: false, withoutComputer: "" }
    : { turnId: last.turnId, failed, withoutComputer };
  if (next.turnId !== last.turnId || next.failed !== last.failed) setLast(next);
  return next;
}

import { useEffect } from "react";
import type { Turn } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isSamePage } from "~/pages/threads/log/page-versions.ts";
import { isBuilding } from "~/pages/threads/tabs/page-tab.ts";
import { type BuildStage, buildStage, type PageBuild } from "./build-stage.ts";

/** Who last made a page, and how that went: it stays so, whatever else the agent does, until the page is taken up again. */
export interface PageMaking {
  /** The turn that was last seen to make the page; empty when none was. */
  readonly turnId: string;
  /** How far that turn came. */
  readonly stage: BuildStage;
  /** Why the turn that was last to make the page ended without it; empty while all is well. */
  readonly failure: string;
}

interface WatchedPage extends Omit<PageBuild, "turnId" | "outcome"> {
  readonly turn: Turn | undefined;
}

export const neverMade: PageMaking = { turnId: "", stage: 0, failure: "" };

/** By page. They outlast the panel, which people close while a page is being made. */
const makings = new Map<string, PageMaking>();

/** Keeps up with the making of a page, which the key tells from all others. */
export function usePageMaking(key: string, page: WatchedPage, onNoComputer: () => void): PageMaking {
  const making = makingAfter(makings.get(key) ?? neverMade, page);
  useEffect(() => {
    const isNews = makings.get(key)?.failure !== making.failure;
    makings.set(key, making);
    if (isNews && making.failure === "no_computer") onNoComputer();
  });
  return making;
}

export function makingAfter(before: PageMaking, { turn, ...page }: WatchedPage): PageMaking {
  if (!turn) return before;
  const { id: turnId, state, outcome, failureCode, building } = turn;
  const hasFailed = state === "terminal" && outcome !== "completed";
  const wasSeen = turnId === before.turnId;
  if (!wasSeen && !isBuilding(turn, page.path)) {
    // A turn that ended before anybody looked still names the page that it was making.
    const wasMaking = state === "terminal" && building !== "" && isSamePage(building, page.path);
    return wasMaking ? { ...before, failure: hasFailed ? outcome : "" } : before;
  }
  return {
    turnId,
    stage: buildStage({ ...page, turnId, outcome }, wasSeen ? before.stage : 0),
    failure: hasFailed ? failureCode || outcome : "",
  };
}

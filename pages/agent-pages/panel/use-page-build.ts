import { useState } from "react";
import type { Turn } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isTurnBusy, waitingOnOf } from "~/pages/threads/model/turns.ts";
import type { WalkMode } from "../walker/walk.ts";
import { type BuildStage, buildStage, type PageBuild, pageBuildStageNames } from "./build-stage.ts";

interface WatchedPage extends Omit<PageBuild, "turnId" | "outcome"> {
  readonly turn: Turn | undefined;
  /** Of the task that has a fresh look at the page now. */
  readonly look: Turn | undefined;
  /** The agent is making the page now. */
  readonly building: boolean;
}

interface WatchedBuild {
  /** The turn that was last seen making the page; empty when none was. */
  readonly turnId: string;
  /** The stage's name; empty when there is nothing to tell. */
  readonly stage: string;
  /** Nothing while nobody walks. */
  readonly mode: WalkMode | undefined;
}

/** How the agent gets on with a page, for those who watch it being made. */
export function usePageBuild({ turn, look, building, ...page }: WatchedPage): WatchedBuild {
  const [known, setKnown] = useState<{ readonly turnId: string; readonly stage: BuildStage }>(notSeen);
  const isBuilder = turn !== undefined && (building || turn.id === known.turnId);
  if (!isBuilder) return { turnId: known.turnId, stage: "", mode: undefined };

  const { id: turnId, outcome } = turn;
  const before = turnId === known.turnId ? known.stage : 0;
  const stage = buildStage({ ...page, turnId, outcome }, before);
  if (turnId !== known.turnId || stage !== known.stage) setKnown({ turnId, stage });
  const isAtWork = building || (page.presented && isTurnBusy(turn));
  const mode =
    page.presented && (stage === 3 || !isAtWork)
      ? "done"
      : isAtWork
        ? modeAtWork(turn, look, stage)
        : undefined;
  return { turnId, stage: mode ? pageBuildStageNames[stage] : "", mode };
}

const notSeen = { turnId: "", stage: 0 } as const;

function modeAtWork(turn: Turn, look: Turn | undefined, stage: BuildStage): WalkMode {
  if (turn.aborting || isHeld(turn) || isHeld(look)) return "wait";
  if (stage >= 2) return "look";
  return stage === 0 ? "stroll" : "walk";
}

/** It waits for something other than its own tasks. */
function isHeld(turn: Turn | undefined): boolean {
  const waitingOn = waitingOnOf({ turn });
  return waitingOn !== "" && waitingOn !== "subagents";
}

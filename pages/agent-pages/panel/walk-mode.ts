import type { Turn } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isTurnBusy, waitingOnOf } from "~/pages/threads/model/turns.ts";
import type { WalkMode } from "../walker/walk.ts";
import type { PageMaking } from "./page-making.ts";

interface WalkedPage {
  readonly making: PageMaking;
  /** What the agent does now. */
  readonly turn: Turn | undefined;
  /** Of the task that has a fresh look at the page now. */
  readonly look: Turn | undefined;
  /** The agent is making the page now. */
  readonly building: boolean;
  /** The turn has put a version of it before the person. */
  readonly presented: boolean;
}

/** How somebody walks along the end of a page that is being made; nothing while nobody does. */
export function walkModeOf({ making, turn, look, building, presented }: WalkedPage): WalkMode | undefined {
  if (!turn || turn.id !== making.turnId) return undefined;
  const isAtWork = building || (presented && isTurnBusy(turn));
  if (presented && (making.stage === 3 || !isAtWork)) return "done";
  if (!isAtWork) return undefined;
  if (turn.aborting || isHeld(turn) || isHeld(look)) return "wait";
  if (making.stage >= 2) return "look";
  return making.stage === 0 ? "stroll" : "walk";
}

/** It waits for something other than its own tasks. */
function isHeld(turn: Turn | undefined): boolean {
  const waitingOn = waitingOnOf({ turn });
  return waitingOn !== "" && waitingOn !== "subagents";
}

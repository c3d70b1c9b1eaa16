import type { Session, TurnProgress } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { sessionsUnder } from "../model/session-tree.ts";
import { waitingOnOf } from "../model/turns.ts";
import { progressPhaseText } from "../words/task-activity.ts";

/** A turn that is still at work, and the page that it builds. */
interface PageBuild {
  readonly sessionId: string;
  readonly turnId: string;
  /** May be empty. */
  readonly path: string;
  readonly title: string;
  readonly phase: string;
  readonly progress: TurnProgress | undefined;
  /** What the turn, or its fresh look, waits on; empty when nothing. */
  readonly waiting: string;
  /** It is the fresh look that waits. */
  readonly lookWaits: boolean;
  readonly stopping: boolean;
  readonly state: string;
  /** The task that takes a fresh look at the work; empty when none runs. */
  readonly look: string;
}

export function inProgressBuilds(session: Session, sessions: readonly Session[]): readonly PageBuild[] {
  return sessionsUnder(session, sessions).flatMap((one): readonly PageBuild[] => {
    const { id, turn } = one;
    if (!isAtWork(one) || !turn) return [];
    const look = sessions.find(
      (task) => task.parentSessionId === id && task.agentConfig === "look" && isAtWork(task),
    );
    const lookWaiting = waitingOnOf(look);
    return [
      {
        sessionId: id,
        turnId: turn.id,
        path: turn.building,
        title: turn.buildingTitle,
        phase: progressPhaseText(turn.progress),
        progress: turn.progress,
        waiting: lookWaiting || waitingOnOf(one),
        lookWaits: lookWaiting !== "",
        stopping: turn.aborting,
        state: turn.state,
        look: look?.id ?? "",
      },
    ];
  });
}

function isAtWork({ turn }: Session): boolean {
  return turn !== undefined && turn.state !== "terminal";
}

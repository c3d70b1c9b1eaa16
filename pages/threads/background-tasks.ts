import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { timestampSeconds } from "./model/timestamps.ts";

/** What the agent does beside the main chat and outside of Spaces: what runs first, then what changed last. */
export function backgroundTasks(sessions: readonly Session[]): readonly Session[] {
  return sessions
    .filter(({ main, spaceId }) => !main && !spaceId)
    .toSorted(
      (one, other) => Number(isRunning(other)) - Number(isRunning(one)) || Number(other.change - one.change),
    );
}

function isRunning({ turn }: Session): boolean {
  return turn !== undefined && turn.state !== "terminal";
}

/** When a session last began to work, else when it was made. */
export function sessionTimeSeconds({ turn, createdAt }: Session): number {
  return timestampSeconds(turn?.createdAt ?? createdAt);
}

/** Where the focus goes once older rows have come and the button that fetched them is gone. */
export function rowAfter(before: ReadonlySet<string>, rows: readonly string[]): string | undefined {
  const lastKnown = rows.findLastIndex((id) => before.has(id));
  return rows[lastKnown + 1] ?? rows.find((id) => !before.has(id)) ?? rows.at(-1);
}

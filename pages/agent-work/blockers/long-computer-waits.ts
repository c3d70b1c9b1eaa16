import { useEffect, useRef, useState } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

/** How long a session's turn has waited for a computer. */
interface Wait {
  readonly turnId: string;
  /** When it began to wait; nothing while it doesn't. */
  readonly since?: number | undefined;
  /** When it stopped waiting, which may be a short pause only. */
  readonly left?: number | undefined;
}

export type Waits = ReadonlyMap<string, Wait>;

const longWaitMs = 60_000;
const shortPauseMs = 5000;
const none: ReadonlySet<string> = new Set();

/** The sessions that have waited for a computer for so long that the person should know. */
export function useWaitingOnComputer(sessions: readonly Pick<Session, "id" | "turn">[]): ReadonlySet<string> {
  const waits = useRef<Waits>(new Map());
  const [waiting, setWaiting] = useState(none);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const check = (): void => {
      const now = Date.now();
      const checked = checkWaits(waits.current, sessions, now);
      waits.current = checked.waits;
      setWaiting((before) => (hasSameMembers(before, checked.waiting) ? before : checked.waiting));
      if (checked.due < Infinity) timer = setTimeout(check, checked.due - now);
    };
    check();
    return () => clearTimeout(timer);
  }, [sessions]);
  return waiting;
}

/** The waits after another look at the sessions, those that are long, and when to look again. */
export function checkWaits(before: Waits, sessions: readonly Pick<Session, "id" | "turn">[], now: number) {
  const waits = new Map<string, Wait>();
  const waiting = new Set<string>();
  let due = Infinity;
  for (const { id, turn } of sessions) {
    if (!turn || turn.state === "terminal") continue;
    const isWaiting = turn.state === "waiting" && turn.waitingOn === "computer";
    const known = before.get(id);
    const wait = nextWait(known?.turnId === turn.id ? known : { turnId: turn.id }, isWaiting, now);
    waits.set(id, wait);
    const { since, left } = wait;
    if (left !== undefined) due = Math.min(due, left + shortPauseMs);
    if (since === undefined) continue;
    if (now - since >= longWaitMs) waiting.add(id);
    else due = Math.min(due, since + longWaitMs);
  }
  return { waits, waiting, due };
}

function nextWait({ turnId, since, left }: Wait, isWaiting: boolean, now: number): Wait {
  if (isWaiting) return { turnId, since: since ?? now };
  if (since === undefined) return { turnId };
  const pausedAt = left ?? now;
  return now - pausedAt >= shortPauseMs ? { turnId } : { turnId, since, left: pausedAt };
}

function hasSameMembers(one: ReadonlySet<string>, other: ReadonlySet<string>): boolean {
  return one.size === other.size && [...one].every((id) => other.has(id));
}

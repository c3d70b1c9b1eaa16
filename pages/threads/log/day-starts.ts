import type { Entry } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { timestampSeconds } from "../model/timestamps.ts";
import { messageOf } from "./entry-texts.ts";

export interface DayStarts {
  /** The day to write above an entry, as a date string. */
  readonly days: ReadonlyMap<bigint, string>;
  /** The day of the last entries; empty without any. */
  readonly last: string;
}

/** Finds where a new day begins. What the agent does in one go stays with the day on which it began. */
export function dayStarts(
  entries: readonly Entry[],
  blockOf: ReadonlyMap<bigint, string>,
  hasEarlier: boolean,
): DayStarts {
  const days = new Map<bigint, string>();
  const dayOf = dayReader();
  let last = "";
  let block: string | undefined;
  entries.forEach((entry, index) => {
    const before = block;
    block = blockOf.get(entry.seq);
    const message = messageOf(entry);
    if (index > 0 && block === before && (!message || message.role === "agent")) return;
    const day = dayOf(timestampSeconds(entry.createdAt));
    if (day !== last && (last || hasEarlier)) days.set(entry.seq, day);
    last = day;
  });
  return { days, last };
}

/** Naming a day is slow, and most entries share theirs with the one before. */
function dayReader(): (seconds: number) => string {
  let from = 0;
  let to = 0;
  let name = "";
  return (seconds) => {
    if (seconds < from || seconds >= to) {
      const day = new Date(seconds * 1000);
      name = day.toDateString();
      from = day.setHours(0, 0, 0, 0) / 1000;
      to = day.setDate(day.getDate() + 1) / 1000;
    }
    return name;
  };
}

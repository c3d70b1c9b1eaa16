/*
 * Words the moment and the author of a version or video for display, as seen by the person
 * looking.
 */
import { dateFormat } from "~/pages/base/date-format.ts";

const minuteMs = 60_000;
const shortTime = dateFormat({ timeStyle: "short" });
const shortDay = dateFormat({ month: "short", day: "numeric" });

/** "just now", "5 min ago", "2:05 PM", "Jan 31"; empty for what is no time. */
export function sinceText(iso: string): string {
  const now = Date.now();
  const time = new Date(iso);
  const minutes = Math.round((now - time.getTime()) / minuteMs);
  if (Number.isNaN(minutes)) return "";
  // Times ahead of this clock also end here, as their difference is negative.
  if (now - time.getTime() < minuteMs) return "just now";
  // Minutes are rounded, so 59 minutes and 40 seconds count as 60 and already show a time of day.
  if (minutes < 60) return `${minutes} min ago`;
  const isToday = time.toDateString() === new Date(now).toDateString();
  return (isToday ? shortTime : shortDay)(time);
}

export function authorText(by: string, person: string): string {
  return by === person ? "You" : by;
}

import { dateFormat } from "~/pages/base/date-format.ts";

const timeToday = dateFormat({ timeStyle: "short" });
const timeBefore = dateFormat({ month: "short", day: "numeric", hour: "numeric", minute: "2-digit" });

/** When something in a log happened; today, a date string, goes without saying. */
export function logTimeText(at: number, today = new Date().toDateString()): string {
  return (new Date(at).toDateString() === today ? timeToday : timeBefore)(at);
}

import { whenNeeded } from "~/pages/base/when-needed.ts";

const timeToday = whenNeeded(() => new Intl.DateTimeFormat(undefined, { timeStyle: "short" }));
const timeBefore = whenNeeded(
  () =>
    new Intl.DateTimeFormat(undefined, {
      month: "short",
      day: "numeric",
      hour: "numeric",
      minute: "2-digit",
    }),
);

/** When something in a log happened; today, a date string, goes without saying. */
export function logTimeText(at: number, today = new Date().toDateString()): string {
  return (new Date(at).toDateString() === today ? timeToday() : timeBefore()).format(at);
}

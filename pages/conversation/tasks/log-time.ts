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

/** When something in a log happened; today goes without saying. */
export function logTimeText(at: number): string {
  const isToday = new Date(at).toDateString() === new Date().toDateString();
  return (isToday ? timeToday() : timeBefore()).format(at);
}

import { whenNeeded } from "~/pages/base/when-needed.ts";

const monthDay = whenNeeded(() => new Intl.DateTimeFormat("en-US", { month: "short", day: "numeric" }));

/** The day of a time in seconds, such as "May 4"; empty without one. */
export function formatMonthDay(seconds: number | undefined): string {
  return seconds ? monthDay().format(seconds * 1000) : "";
}

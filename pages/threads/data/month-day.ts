import { dateFormat } from "~/pages/base/date-format.ts";

const monthDay = dateFormat({ month: "short", day: "numeric" }, "en-US");

/** The day of a time in seconds, such as "May 4"; empty without one. */
export function formatMonthDay(seconds: number | undefined): string {
  return seconds ? monthDay(seconds * 1000) : "";
}

import { withoutDirectionMarks } from "~/pages/api/plain-names.ts";

/** A file's name as it is shown: on one line, and in no direction behind which a program can pass for a picture. */
export function shownName(name: string): string {
  return withoutDirectionMarks(name).replace(/[\n\r\u0085\u2028\u2029]+/g, " ");
}

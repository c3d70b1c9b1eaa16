import { withoutHiddenSigns } from "~/packages/agreed/hidden-signs.ts";

/** A name as it is shown: on one line, and without signs behind which a program can pass for a picture. */
export function shownName(name: string): string {
  return withoutHiddenSigns(name.replace(/[\n\r\u0085\u2028\u2029]+/g, " "));
}

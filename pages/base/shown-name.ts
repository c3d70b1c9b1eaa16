/**
 * A name as it is shown: on one line, and without the characters that turn the direction of writing, behind which a
 * program can pass for a picture.
 */
export function shownName(name: string): string {
  return name
    .replace(/[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/g, "")
    .replace(/[\n\r\u0085\u2028\u2029]+/g, " ");
}

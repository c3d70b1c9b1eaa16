/** A value's text, by which two messages can be told apart. */
export function keyOf(value: unknown): string {
  return JSON.stringify(value, (_key, part: unknown) => (typeof part === "bigint" ? String(part) : part));
}

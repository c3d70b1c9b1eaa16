// Reads values that other programs wrote.

export function recordOf(value: unknown): Readonly<Record<string, unknown>> {
  return typeof value === "object" && value !== null ? (value as Record<string, unknown>) : {};
}

export function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}

export function textOf(value: unknown): string {
  return typeof value === "string" ? value : "";
}

/** A count, or 0 for what is none. */
export function wholeNumber(value: unknown): bigint {
  return Number.isSafeInteger(value) && (value as number) > 0 ? BigInt(value as number) : 0n;
}

/** Signals to 0 and below would go to whole groups of processes. */
export function isPid(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) > 0;
}

export function oneOf<Word extends string>(words: readonly Word[], value: unknown): Word | undefined {
  return words.find((word) => word === value);
}

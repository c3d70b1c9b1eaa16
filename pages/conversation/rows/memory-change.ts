import { parseRecord, textOf } from "~/pages/base/records.ts";

/** What the agent keeps, or doesn't keep any more. */
export interface MemoryChange {
  readonly name: string;
  readonly description: string;
  readonly forgot: boolean;
  /** It took the place of an earlier memory. */
  readonly updated: boolean;
  /** Whom it is about; empty for the person themselves. */
  readonly owner: string;
}

export function parseMemoryChange(text: string): MemoryChange | undefined {
  const value = parseRecord(text);
  if (!value) return undefined;
  const { status, name, description, owner, updated } = value;
  if (status !== "remembered" && status !== "forgotten") return undefined;
  if (typeof name !== "string" || typeof description !== "string") return undefined;
  return {
    name,
    description,
    forgot: status === "forgotten",
    updated: updated === true,
    owner: textOf(owner),
  };
}

/** Tells a change, or that it was taken back. */
export function memoryChangeText(change: MemoryChange, undone: boolean): string {
  const { name, description, forgot, updated, owner } = change;
  const suffix = owner ? ` for ${owner}` : "";
  if (undone && updated) {
    const label = name.charAt(0).toUpperCase() + name.slice(1).replaceAll("-", " ");
    return `Restored the earlier version of ${label}${suffix}`;
  }
  return `${undone === forgot ? "Remembered" : "Forgot"}${suffix}: ${description}`;
}

import { createListeners } from "./listeners.ts";
import { localKeys } from "./storage-keys.ts";
import { readStored, writeStored } from "./storage.ts";

/** The organization that was open on this device, as text; only its reader interprets it. */
const listeners = createListeners();
let clearedAt = 0;

export function readOpenOrganization(): string {
  return readStored("local", localKeys.openOrganization) ?? "";
}

export function writeOpenOrganization(text: string, shouldNotify = true): void {
  writeStored("local", localKeys.openOrganization, text || undefined);
  if (shouldNotify) listeners.tell();
}

export function subscribeOpenOrganization(listener: () => void): () => void {
  return listeners.add(listener);
}

/** When the record was last cleared: what was fetched before must not write it again. */
export function openOrganizationClearedAt(): number {
  return clearedAt;
}

/** Forgets the open organization and gives back a function that restores it, for a leave that fails. */
export function clearOpenOrganization({ quietly = false } = {}): () => void {
  const kept = readOpenOrganization();
  clearedAt = Date.now();
  writeOpenOrganization("", !quietly);
  return () => writeOpenOrganization(kept);
}

import { clearDiskFor } from "./kept-on-disk.ts";
import { createListeners } from "./listeners.ts";
import { localKeys, sessionKeys } from "./storage-keys.ts";
import { readStored, removeStored, type Store, writeStored } from "./storage.ts";

// Drafts, unsent values and unsaved edits outlive a sign-out: whoever signs in again finds them as they were. They are
// nobody else's business, so they go as soon as another person signs in.

const forgetters = createListeners();

const unsentKeys: readonly (readonly [Store, string])[] = [
  ["session", sessionKeys.draft],
  ["local", localKeys.uiDraft],
];

/** Lets a module drop what it holds in memory for the last person. */
export function onOtherPerson(forget: () => void): () => void {
  return forgetters.add(forget);
}

/** Told of whoever is signed in, before any screen shows them what is there. */
export function noticePerson(userId: string): void {
  const last = readStored("local", localKeys.person);
  if (!userId || userId === last) return;
  writeStored("local", localKeys.person, userId);
  if (!last) return;
  for (const [store, prefix] of unsentKeys) removeStored(store, prefix);
  clearDiskFor(userId);
  forgetters.tell();
}

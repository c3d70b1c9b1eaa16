import { localKeys, sessionKeys } from "~/pages/base/storage-keys.ts";
import { readStored, writeStored } from "~/pages/base/storage.ts";

type SignInMethod = "email" | "google" | "apple";

const methods: readonly SignInMethod[] = ["email", "google", "apple"];

/** Notes the method just before it is tried; it is remembered once somebody is signed in by it. */
export function markSignInPending(method: SignInMethod): void {
  writeStored("session", sessionKeys.signInPending, method);
}

/** Forgets the given method, or whichever was tried. */
export function clearSignInPending(method?: SignInMethod): void {
  if (method && readStored("session", sessionKeys.signInPending) !== method) return;
  writeStored("session", sessionKeys.signInPending, undefined);
}

export function promoteSignInMethod(): void {
  const method = readStored("session", sessionKeys.signInPending);
  if (!method) return;
  clearSignInPending();
  writeStored("local", localKeys.signInLastUsed, method);
}

/** The method that last signed somebody in on this device. */
export function useLastSignInMethod(): SignInMethod | undefined {
  const stored = readStored("local", localKeys.signInLastUsed);
  return methods.find((method) => method === stored);
}

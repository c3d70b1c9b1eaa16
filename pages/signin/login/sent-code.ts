import { parseRecord } from "~/pages/base/records.ts";
import { sessionKeys } from "~/pages/base/storage-keys.ts";
import { readStored, writeStored } from "~/pages/base/storage.ts";

/** A code that is on its way by e-mail. It works only together with its challenge. */
interface SentCode {
  readonly email: string;
  readonly challenge: string;
  /** Until then the address can't ask for another one, in milliseconds. */
  readonly until: number;
}

/** Kept for the window, so that a reload doesn't make the code in the mail worthless. */
export function keepSentCode(code: SentCode | undefined): void {
  writeStored("session", sessionKeys.signInCode, code && JSON.stringify(code));
}

export function readSentCode(): SentCode | undefined {
  const { email, challenge, until } = parseRecord(readStored("session", sessionKeys.signInCode) ?? "") ?? {};
  return typeof email === "string" && typeof challenge === "string" && typeof until === "number"
    ? { email, challenge, until }
    : undefined;
}

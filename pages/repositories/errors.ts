import { Code, ConnectError } from "@connectrpc/connect";
import { anyErrorMessage, isAlreadyExists, isConnectionLost, WordedError } from "~/pages/api/errors.ts";

/** The sentence that people read about a failure of their files. */
export function errorText(error: unknown): string {
  if (error instanceof WordedError) return error.message;
  if (isQuotaExhausted(error)) return "Your storage is full.";
  if (isConnectionLost(error)) return "The connection was lost.";
  if (isAlreadyExists(error)) return "There’s already something with this name. Choose another.";
  return anyErrorMessage(error);
}

export function isQuotaExhausted(error: unknown): boolean {
  for (let one = error; one instanceof Error; one = one.cause)
    if (
      one instanceof ConnectError &&
      one.code === Code.ResourceExhausted &&
      one.rawMessage.startsWith("QUOTA_EXHAUSTED")
    )
      return true;
  return false;
}

/** The service no longer has the files as they were then. */
export function isExpiredRevision(error: unknown): boolean {
  if (!(error instanceof ConnectError)) return false;
  const { code, rawMessage } = error;
  return (
    (code === Code.FailedPrecondition && rawMessage.startsWith("EXPIRED:")) ||
    (code === Code.NotFound && rawMessage === "NOT_FOUND: not found: revision")
  );
}

/*
 * Sorts the errors of connecting into kinds of refusal and into sentences for the person. The
 * enrollment code acts on the kind, where undefined leaves room for another try, and shows the
 * sentence.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { errorCode } from "~/packages/agreed/retry-after.ts";
import { messageOf } from "~/src/shared/message-of.ts";

export const displacedMessage =
  "Another copy of Zumo on this Mac connected it. Reconnect to use this Mac here.";
export const unavailable = "This build of Zumo can’t run work on this Mac.";
export const unsupported = "This Mac needs macOS 26.6 or later to work for Zumo.";

const finalCodes: ReadonlySet<Code> = new Set([
  Code.FailedPrecondition,
  Code.PermissionDenied,
  Code.NotFound,
  Code.InvalidArgument,
  Code.Unauthenticated,
]);

/** What the API's refusal of an enrollment means; undefined when trying again may help. */
export function refusal(cause: unknown): "displaced" | "removed" | "refused" | undefined {
  if (!(cause instanceof ConnectError)) return undefined;
  if (cause.code === Code.AlreadyExists) return "displaced";
  // Comes before finalCodes, or a removal that carries one of those codes would read as a plain
  // refusal.
  if (errorCode(cause) === "computer_removed") return "removed";
  return finalCodes.has(cause.code) ? "refused" : undefined;
}

/** The sentence that the person reads for a failure. */
export function failure(cause: unknown): string {
  if (!(cause instanceof ConnectError)) return messageOf(cause);
  // fetch rejects with a TypeError when the network fails. rawMessage is the text without the code
  // that Connect puts before message.
  return cause.cause instanceof TypeError ? "Can’t reach Zumo. Check your connection." : cause.rawMessage;
}

export function precondition(text: string): ConnectError {
  return new ConnectError(text, Code.FailedPrecondition);
}

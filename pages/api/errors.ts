import { Code, ConnectError } from "@connectrpc/connect";
import { withoutHiddenSigns } from "~/packages/agreed/hidden-signs.ts";
import { errorCode, retryAfterMs } from "~/packages/agreed/retry-after.ts";

const maintenanceText = "Zumo is down for maintenance. Try again once it’s back.";
const noConnectionText = "Can’t reach Zumo. Check your connection.";
const unreachableText = "Zumo can’t reach this right now. Try again in a moment.";
const generalText = "Something went wrong. Try again.";

const longestMessage = 300;

const transientCodes: ReadonlySet<Code> = new Set([
  Code.Unknown,
  Code.Internal,
  Code.Unavailable,
  Code.DeadlineExceeded,
  Code.ResourceExhausted,
  Code.Aborted,
]);

const finalCodes: ReadonlySet<Code> = new Set([
  Code.InvalidArgument,
  Code.NotFound,
  Code.AlreadyExists,
  Code.PermissionDenied,
  Code.Unauthenticated,
  Code.OutOfRange,
  Code.Unimplemented,
]);

/**
 * A failure in the app's own words for people. They stay as they are, whatever the files that they name are called; only
 * signs that nobody sees in those names are left out.
 */
export class WordedError extends Error {
  /** The same without names, for where several things are listed that failed for one reason. */
  readonly reason: string;

  constructor(
    message: string,
    { reason = message, ...options }: ErrorOptions & { readonly reason?: string } = {},
  ) {
    super(withoutHiddenSigns(message), options);
    this.reason = withoutHiddenSigns(reason);
  }
}

/** The sentence a person reads for any failure. */
export function errorMessage(error: unknown): string {
  if (error instanceof WordedError) return error.message;
  if (!(error instanceof ConnectError)) return generalText;
  if (errorCode(error) === "maintenance") return maintenanceText;
  if (isConnectionLost(error)) return noConnectionText;
  if (networkPhrases.test(error.rawMessage)) {
    console.error(error);
    return unreachableText;
  }
  const vague = error.code === Code.Internal || error.code === Code.Unknown || error.code === Code.DataLoss;
  if (!vague && isPresentableMessage(error.rawMessage)) return error.rawMessage;
  const unreachable = error.code === Code.Unavailable || error.code === Code.DeadlineExceeded;
  return unreachable ? unreachableText : generalText;
}

/** Like `errorMessage`, and also shows what the app's own code threw for people to read. */
export function errorMessageOr(error: unknown, fallback: string): string {
  if (error instanceof ConnectError || error instanceof WordedError) return errorMessage(error);
  const written = error instanceof Error && error.name === "Error" && error.message;
  return written && !isTechnical(written) ? written : fallback;
}

/** The sentence for failures of the service and of the app's own code alike. */
export function anyErrorMessage(error: unknown): string {
  return errorMessageOr(error, errorMessage(error));
}

/** Whether a message was written for people and may be shown as it is. */
export function isPresentableMessage(text: string): boolean {
  return text !== "" && !isTechnical(text) && !lowerCaseStart.test(text) && !codeStart.test(text);
}

/** A fetch that gets no answer fails with a TypeError, here and in the engine. */
export function isConnectionLost(error: unknown): boolean {
  return error instanceof TypeError || (error instanceof ConnectError && error.cause instanceof TypeError);
}

/** Trying again may help. */
export function isTransientError(error: unknown): boolean {
  return error instanceof ConnectError && (transientCodes.has(error.code) || isConnectionLost(error));
}

/** Trying again can't help. */
export function isFinalError(error: unknown): boolean {
  return (
    error instanceof ConnectError && (finalCodes.has(error.code) || errorCode(error) === "too_large_to_read")
  );
}

export function isAlreadyExists(error: unknown): boolean {
  return error instanceof ConnectError && error.code === Code.AlreadyExists;
}

export function isNotFound(error: unknown): boolean {
  return error instanceof ConnectError && error.code === Code.NotFound;
}

export function isPermissionDenied(error: unknown): boolean {
  return error instanceof ConnectError && error.code === Code.PermissionDenied;
}

export function isResourceExhausted(error: unknown): boolean {
  return error instanceof ConnectError && error.code === Code.ResourceExhausted;
}

/** The seconds after which a caller that asked too often may ask again. */
export function resourceExhaustedRetryAfter(error: unknown): number | undefined {
  if (!(error instanceof ConnectError) || error.code !== Code.ResourceExhausted) return undefined;
  const seconds = Number(error.metadata.get("retry-after"));
  return Number.isFinite(seconds) && seconds > 0 ? seconds : undefined;
}

/** The wait that a query's retry takes; an app that is too old waits for its update instead. */
export function queryRetryAfter(error: unknown): number | undefined {
  return errorCode(error) === "app_update_required" ? undefined : retryAfterMs(error);
}

export function hasRetryAfter(error: unknown): boolean {
  return queryRetryAfter(error) !== undefined;
}

/** What was asked has been answered already, or takes no answer any more. */
export function isAnsweredAlready(error: unknown): boolean {
  return errorCode(error) === "not_pending";
}

export function isOrganizationFull(error: unknown): boolean {
  return errorCode(error) === "organization_full";
}

/** How many members a full organization may have; 0 when the error doesn't say. */
export function memberLimit(error: unknown): number {
  const limit = error instanceof ConnectError ? Number(error.metadata.get("x-zumo-member-limit")) : 0;
  return Number.isFinite(limit) ? limit : 0;
}

const lowerCaseStart = /^\p{Ll}[\p{Ll}'’-]*(?:[\s:,;]|$)/u;
const codeStart = /^[A-Z][A-Z\d]*(?:_[A-Z\d_]+)?(?::|$)/;

const networkPhrases =
  /\b(?:dial (?:tcp|udp|unix)|no such host|connection (?:refused|reset)|i\/o timeout|broken pipe|context deadline exceeded|unexpected EOF|x509:|tls:|upstream connect error|no healthy upstream)|^HTTP \d{3}\b/i;

/** Signs of a message written by a program for programmers. */
const technicalMarks: readonly RegExp[] = [
  networkPhrases,
  // Transport
  /failed to fetch|load failed|network ?error|network connection was lost|\bERR_[A-Z_]+|HTTP\/?\s*\d/i,
  /\b(?:status|code|answered|returned|responded)(?: with)?:? [45]\d\d\b/i,
  /\b(?:bad gateway|service unavailable|gateway time-?out|internal server error)\b/i,
  /\b(?:invalid_argument|deadline_exceeded|not_found|already_exists|permission_denied|resource_exhausted|failed_precondition|out_of_range|data_loss)\b/i,
  /^\[[a-z_]+\]|rpc error|\bcode = /i,
  // Stacks, files and processes
  /\n\s*at |\.(?:go|rs|tsx?|m?js|py):\d|goroutine|\bpanic(?:ked)?\b|os error|\bexit (?:status|code) \d|\berrno\b/i,
  // Unprinted values and parsers
  /0x[\da-f]{4,}|%!|<nil>|[{}]|\b(?:sql|pq|json|yaml|grpc):|sqlstate|traceback/i,
  /is not a function|is not defined|cannot read propert|unexpected (?:token|end of)|not valid json/i,
  // A chain of wrapped errors
  /: [a-z][\w -]*: /i,
  /\b\w*(?:Error|Exception)\b|\b(?:null|undefined|NaN)\b|\[object /,
  /\b(?:ENOENT|EPERM|EACCES|EEXIST|ENOTDIR|EISDIR|EPIPE|ETIMEDOUT|EADDRINUSE|EAI_AGAIN|ECONN\w*)\b/,
];

function isTechnical(text: string): boolean {
  return text.length > longestMessage || technicalMarks.some((mark) => mark.test(text));
}

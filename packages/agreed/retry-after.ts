import { Code, ConnectError } from "@connectrpc/connect";

/** Why the service refused a call, as a word ("maintenance", "busy", …). */
export function errorCode(error: unknown): string | undefined {
  return error instanceof ConnectError ? (error.metadata.get("x-zumo-error-code") ?? undefined) : undefined;
}

/**
 * Whether the service itself failed the call. Anything between here and there, such as the Wi-Fi of a hotel or an answer
 * that broke off, fails calls under the same codes, and says nothing about what was asked.
 */
export function isFromService(error: ConnectError): boolean {
  return error.metadata.has("x-request-id");
}

/** How long an Unavailable answer asks callers to wait, between 1 s and 10 minutes. */
export function retryAfterMs(error: unknown): number | undefined {
  if (!(error instanceof ConnectError) || error.code !== Code.Unavailable) return undefined;
  const text = error.metadata.get("retry-after")?.trim();
  const seconds = text ? Number(text) : Number.NaN;
  return Number.isFinite(seconds) ? Math.min(600, Math.max(1, seconds)) * 1000 : undefined;
}

/** The wait of a refusal that concerns this one call only; other calls may go on. */
export function refusalRetryAfter(error: unknown): number | undefined {
  const code = errorCode(error);
  return code === "busy" || code === "paused" ? retryAfterMs(error) : undefined;
}

import { Code, ConnectError } from "@connectrpc/connect";

interface Details {
  /** A word that the app tells this refusal by. */
  readonly errorCode?: string;
  readonly retryAfterSeconds?: number;
  readonly headers?: Readonly<Record<string, string>>;
}

/** An error whose message is a sentence for people. */
export function refusal(code: Code, message: string, details: Details = {}): ConnectError {
  const metadata = new Headers(details.headers);
  if (details.errorCode) metadata.set("x-zumo-error-code", details.errorCode);
  if (details.retryAfterSeconds !== undefined) metadata.set("retry-after", String(details.retryAfterSeconds));
  return new ConnectError(message, code, metadata);
}

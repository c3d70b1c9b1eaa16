import { Code, ConnectError } from "@connectrpc/connect";
import { errorMessage } from "~/pages/api/errors.ts";

/** What a thread says while its stream is opened again. */
export function retryText(error: unknown): string {
  const wasCut = error instanceof ConnectError && error.code === Code.Canceled;
  return wasCut ? "Reconnecting…" : errorMessage(error);
}

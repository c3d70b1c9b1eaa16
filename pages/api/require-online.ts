import { Code, ConnectError } from "@connectrpc/connect";

/** Refuses at once what would otherwise wait for a connection that isn't there. */
export function requireOnline(): void {
  if (!navigator.onLine)
    throw new ConnectError("You’re offline. Check your connection and try again.", Code.Unavailable);
}

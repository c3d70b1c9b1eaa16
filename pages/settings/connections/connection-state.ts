import { timestampDate } from "@bufbuild/protobuf/wkt";
import {
  type ConnectionProvider,
  ConnectionState,
} from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { formatRelativeTime } from "~/pages/ui/format.ts";

interface ConnectionFacts {
  /** What stands beside the name of a provider that works. */
  readonly connected: string;
  readonly hint: string;
  /** The way in, for a provider that can't be used yet. */
  readonly way: "Connect" | "Reconnect" | undefined;
}

/** What a row tells about a provider. */
export function connectionFacts(
  { connection, description }: Pick<ConnectionProvider, "connection" | "description">,
  isEnabled: boolean,
  now = Date.now(),
): ConnectionFacts {
  if (!isEnabled) return { connected: "", hint: "Turned off by an admin", way: undefined };
  if (!connection) return { connected: "", hint: description, way: "Connect" };
  const { account, lastUsedAt, status } = connection;
  if (status === ConnectionState.NEEDS_SIGN_IN)
    return { connected: "", hint: "Sign in again to keep using it", way: "Reconnect" };
  return {
    connected: account ? `Connected · ${account}` : "Connected",
    hint: lastUsedAt ? `Last used ${formatRelativeTime(timestampDate(lastUsedAt), now)}` : "Not used yet",
    way: undefined,
  };
}

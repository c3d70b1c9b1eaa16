/*
 * Picks one status by going through the cases in order. A revoked access outranks a connection,
 * and a cloud computer that isn't connected counts as stopped, so what remains at the end is a Mac
 * that is away.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import {
  type Computer,
  ComputerConnection,
  ComputerKind,
} from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { formatRelativeTime } from "~/pages/ui/format.ts";
import { StatusDot } from "../status-dot.tsx";

/** Whether the computer can be reached. */
export function ComputerStatusLine({ connection, kind, lastSeenAt }: Computer) {
  const isMac = kind === ComputerKind.LOCAL;
  if (connection === ComputerConnection.REVOKED) return <StatusDot on={false} label="Access revoked" />;
  if (connection === ComputerConnection.CONNECTED)
    return <StatusDot on label={isMac ? "Connected" : "Running"} />;
  if (!isMac) return <StatusDot on={false} label="Stopped" />;
  // Without a time there is nothing to count from, so the plain word stands in for "Seen …".
  if (!lastSeenAt) return <StatusDot on={false} label="Offline" />;
  const seen = timestampDate(lastSeenAt);
  return (
    <StatusDot
      on={false}
      label={
        <time dateTime={seen.toISOString()} title={seen.toLocaleString()}>
          Seen {formatRelativeTime(seen)}
        </time>
      }
    />
  );
}

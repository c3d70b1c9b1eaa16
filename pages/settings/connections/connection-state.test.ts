import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { expect, test } from "vitest";
import { ConnectionSchema, ConnectionState } from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { connectionFacts } from "./connection-state.ts";

const now = Date.UTC(2030, 0, 31);
const active = { status: ConnectionState.ACTIVE, account: "maya@example.com" };
const expired = { ...active, status: ConnectionState.NEEDS_SIGN_IN };
const used = { ...active, account: "", lastUsedAt: timestampFromMs(now - 3 * 60 * 60_000) };

test.each([
  ["free", true, undefined, "", "Plans your day.", "Connect"],
  ["new", true, active, "Connected · maya@example.com", "Not used yet", undefined],
  ["used, without a name", true, used, "Connected", "Last used 3 hours ago", undefined],
  ["expired", true, expired, "", "Sign in again to keep using it", "Reconnect"],
  ["off", false, active, "", "Turned off by an admin", undefined],
  ["off and expired", false, expired, "", "Turned off by an admin", undefined],
])("a provider that is %s", (_, isEnabled, fields, connected, hint, way) => {
  const connection = fields && create(ConnectionSchema, fields);
  expect(connectionFacts({ connection, description: "Plans your day." }, isEnabled, now)).toEqual({
    connected,
    hint,
    way,
  });
});

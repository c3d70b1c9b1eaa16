import type { ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { parseRecord } from "~/pages/base/records.ts";

/** A call's arguments; none when they can't be read. */
export function parseCallArguments(call: Pick<ToolCall, "arguments">): Readonly<Record<string, unknown>> {
  return parseRecord(call.arguments) ?? {};
}

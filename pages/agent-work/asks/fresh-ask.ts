import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { timestampMs } from "~/pages/threads/model/timestamps.ts";

const freshMs = 10_000;

/** Asked just now: its card enters with a motion. */
export function isFreshAsk(createdAt: Timestamp | undefined): boolean {
  return Date.now() - timestampMs(createdAt) < freshMs;
}

import type { Timestamp } from "@bufbuild/protobuf/wkt";

/** Milliseconds since the epoch; 0 without a time, so that undated items come first. */
export function timestampMs(time: Timestamp | undefined): number {
  return time ? Number(time.seconds) * 1000 + Math.floor(time.nanos / 1_000_000) : 0;
}

/** Whole seconds since the epoch; 0 without a time. */
export function timestampSeconds(time: Timestamp | undefined): number {
  return Number(time?.seconds ?? 0n);
}

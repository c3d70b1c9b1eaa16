import type { FileSegment } from "~/packages/api/gen/zumo/context/v1/indexing_pb.ts";
import { formatDuration } from "~/pages/ui/format.ts";

/** From when to when a moment lasts; empty for what has no length. */
export function momentRange({ startMs, endMs }: Pick<FileSegment, "startMs" | "endMs">): string {
  const text = (milliseconds: bigint): string => formatDuration(Number(milliseconds) / 1000);
  return endMs > 0n ? `${text(startMs)}–${text(endMs)}` : "";
}

import type { ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { HistoryRevision } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { dateOf } from "~/pages/base/nanoseconds.ts";
import { formatMoment } from "~/pages/ui/format.ts";

/** As much of an id as people compare. */
const shortIdLength = 8;

export function revisionTime({ createdAtNs }: Pick<HistoryRevision, "createdAtNs">): string {
  return formatMoment(dateOf(createdAtNs));
}

export function revisionMeta(revision: HistoryRevision): string {
  return `${revisionTime(revision)} · ${revision.revisionId.slice(-shortIdLength)}`;
}

/** When a version of a file was saved. */
export function nodeTime({ mtimeNs }: Pick<ZmfsNode, "mtimeNs">): string {
  return formatMoment(dateOf(mtimeNs));
}

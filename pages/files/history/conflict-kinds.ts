import { ConflictKind } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { Conflict } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";

const unknownKind = "Changed in two places at once";

const kindTexts: Readonly<Record<ConflictKind, string>> = {
  [ConflictKind.UNSPECIFIED]: unknownKind,
  [ConflictKind.CONTENT]: "Saved in two places at once",
  [ConflictKind.LOCATION]: "Moved in two places at once",
  [ConflictKind.DELETE_EDIT]: "Deleted in one place and changed in another",
  [ConflictKind.METADATA]: "A property changed in two places at once",
  [ConflictKind.MODE]: "Permissions changed in two places at once",
  [ConflictKind.NAME_COLLISION]: "Another file took its name",
  [ConflictKind.CYCLE]: "Moved inside itself",
};

/** What happened to make each conflict; what happened several times is told once, with how often. */
export function conflictKindTexts(conflicts: readonly Conflict[]): readonly string[] {
  const counts = new Map<string, number>();
  for (const { kind } of conflicts) {
    // A newer service may know more kinds.
    const text = kindTexts[kind] ?? unknownKind;
    counts.set(text, (counts.get(text) ?? 0) + 1);
  }
  return [...counts].map(([text, count]) => (count > 1 ? `${text} (${count} times)` : text));
}

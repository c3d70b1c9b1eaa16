/*
 * Turns a flat list of deletion records into groups a person would recognise, and words what
 * happens to each when it is restored. Grouping climbs from an entry to the topmost path deleted
 * in the same revision, then on to a parent folder that the same actor deleted shortly after.
 * Recoveries are joined to entries by a key of deletion time and node id. The same wording serves
 * a preview and a finished restore, with a flag choosing the tense.
 */
import { RecoverOutcome } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { DeletedEntry, Recovery } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { compareNames } from "~/pages/base/compare-names.ts";
import { groupBy } from "~/pages/base/group-by.ts";
import { shownNameOf } from "~/pages/repositories/path-names.ts";

/** What a person deleted, with all that went along. */
export interface DeletedGroup {
  readonly root: DeletedEntry;
  /**
   * Includes the root itself, so what lay inside is one less than the length.
   */
  readonly entries: readonly DeletedEntry[];
}

export interface OutcomeLine {
  readonly key: string;
  readonly name: string;
  readonly words: string;
}

/** A folder may have been emptied this long before it was removed itself. */
const emptiedWithinNs = 60_000_000_000n;

export function groupDeletedEntries(deleted: readonly DeletedEntry[]): readonly DeletedGroup[] {
  // The revision is part of the key because one path can be deleted again in a later revision.
  const byPlace = new Map(deleted.map((entry) => [`${entry.revisionId} ${entry.path}`, entry]));
  const byNode = groupBy(deleted, ({ entry }) => entry?.nodeId ?? "");
  // Tries the paths from the outermost folder inwards and takes the first one deleted in the same
  // revision. For "Trip/b/c" it looks up "Trip", "Trip/b" and then "Trip/b/c", so a missing record
  // for "Trip/b" does no harm.
  const topOf = (one: DeletedEntry): DeletedEntry => {
    const names = one.path.split("/");
    const above = names.map((_, index) => names.slice(0, index + 1).join("/"));
    return above.map((path) => byPlace.get(`${one.revisionId} ${path}`)).find((top) => top) ?? one;
  };
  // Joins a folder deleted strictly later, by at most 60 seconds, by the same actor. The limit
  // holds for each step and not for the whole climb: deletions at 0, 50 and 100 seconds, each the
  // parent of the one before, end in one group.
  const rootOf = (one: DeletedEntry): DeletedEntry => {
    const top = topOf(one);
    const folder = byNode
      .get(top.entry?.parentNodeId ?? "")
      ?.find(
        ({ actorId, deletedAtNs }) =>
          actorId === top.actorId &&
          deletedAtNs > top.deletedAtNs &&
          deletedAtNs - top.deletedAtNs <= emptiedWithinNs,
      );
    return folder ? rootOf(folder) : top;
  };
  // Groups are keyed by the root object itself, which works because the lookups return the very
  // objects of the input list.
  return [...groupBy(deleted, rootOf)]
    .map(([root, entries]) => ({ root, entries }))
    .toSorted((one, other) => compareNames(one.root.path, other.root.path));
}

/** Joins what was deleted to what becomes of it. */
export function deletedRecordKey(deletedAtNs = 0n, nodeId = ""): string {
  // Time and node together tell apart two deletions of the same node. Nine seconds and "Trip" give
  // "9000000000:Trip".
  return `${deletedAtNs}:${nodeId}`;
}

export function keyOfDeleted({ deletedAtNs, entry }: DeletedEntry): string {
  return deletedRecordKey(deletedAtNs, entry?.nodeId);
}

export function cameBack({ outcome }: Pick<Recovery, "outcome">): boolean {
  // A new name or a merge into an existing folder still counts as having come back.
  return [RecoverOutcome.RESTORED, RecoverOutcome.RENAMED, RecoverOutcome.MERGED].includes(outcome);
}

/** What becomes of each group, or became of it. */
export function deletedOutcomeLines(
  groups: readonly DeletedGroup[],
  recoveries: readonly Recovery[],
  topName: string,
  done: boolean,
): readonly OutcomeLine[] {
  const byKey = new Map(
    recoveries.map((one) => [deletedRecordKey(one.record?.deletedAtNs, one.record?.nodeId), one]),
  );
  return groups.map(({ root, entries }) => {
    const key = keyOfDeleted(root);
    // The root is left out because its own sentence tells its fate. Entries without a matching
    // recovery are not counted either.
    const lost = entries.filter((entry) => {
      const recovery = entry === root ? undefined : byKey.get(keyOfDeleted(entry));
      return recovery && !cameBack(recovery);
    }).length;
    const words = restoreOutcomeText(byKey.get(key), root.path, topName, done);
    const rest = lost > 0 ? ` ${countNoun(lost, "item", "items")} inside can’t come back.` : "";
    return { key, name: shownNameOf(root.path), words: words + rest };
  });
}

export function restoreOutcomeText(
  recovery: Pick<Recovery, "outcome" | "path"> | undefined,
  originalPath: string,
  topName: string,
  done: boolean,
): string {
  const lead = done ? "Back" : "Comes back";
  const path = recovery?.path ?? "";
  const outcome = recovery?.outcome;
  switch (outcome) {
    case RecoverOutcome.RESTORED:
      // Compares the folders and not the file name: "Old/Docs/a.md" against "Docs/a.md" differs,
      // so the new place is named.
      return foldersOf(path).join("/") === foldersOf(originalPath).join("/")
        ? `${lead} where it was.`
        : `${lead} in ${deletedPlace(path, topName)}, where its folder is now.`;
    case RecoverOutcome.RENAMED:
      return `${lead} as “${shownNameOf(path)}”, since something newer has its name.`;
    case RecoverOutcome.MERGED:
      return `A folder there has its name now, so what ${done ? "came back went" : "comes back goes"} into it.`;
    case RecoverOutcome.PRESENT:
      return "It’s already there.";
    case RecoverOutcome.UNREADY:
      return "Can’t come back: its upload never finished.";
    case RecoverOutcome.TOO_DEEP:
      return "Can’t come back: it would sit inside too many folders.";
    case RecoverOutcome.ENDED:
    case RecoverOutcome.UNSPECIFIED:
    case undefined:
    // Outcomes this code doesn't know, and a group without a recovery, get the same words as an
    // ended one.
    default:
      return "Can’t come back: it’s no longer kept.";
  }
}

/** The folders around a path, or the place itself. */
export function deletedPlace(path: string, topName: string): string {
  // "Old/Docs/a.md" gives "Old › Docs". A path without folders, such as "a.md", gives the name of
  // the place.
  return foldersOf(path).join(" › ") || topName;
}

/** The digits are the person's own; the words are English, so no other language decides between them. */
export function countNoun(count: number, singular: string, plural: string): string {
  // Just 1 takes the singular, so zero reads as "0 items".
  return `${count.toLocaleString()} ${count === 1 ? singular : plural}`;
}

function foldersOf(path: string): readonly string[] {
  // Empty names are dropped first, so a leading slash adds no folder. An empty path gives an empty
  // list.
  return path.split("/").filter(Boolean).slice(0, -1);
}

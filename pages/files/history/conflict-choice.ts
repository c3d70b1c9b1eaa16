import type { Conflict } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";

/** What a person decides about a conflict. Versions are named by their place in it. */
export interface ConflictChoice {
  readonly conflict: Conflict;
  readonly keep: number;
  /** Saved beside the one that stays. */
  readonly copy?: number;
  readonly label: "Keep both" | "Keep this version" | "Delete file";
  /** Conflicts of another version that go with it. */
  readonly also?: readonly { readonly conflict: Conflict; readonly keep: number }[];
}

/** What a choice has led to, in words. */
export function conflictResultText({ label, also }: Pick<ConflictChoice, "label" | "also">): string {
  const result =
    label === "Keep both"
      ? "Kept both versions"
      : label === "Delete file"
        ? "Deleted the file"
        : "Kept the chosen version";
  return also ? `${result}, and resolved the other version's conflicts with it` : result;
}

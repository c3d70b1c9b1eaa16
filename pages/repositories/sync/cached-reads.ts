import type { QueryKey } from "@tanstack/react-query";

/** What a cached query of a workspace's files has read. Only what lies in this repository has a place. */
type CachedRead =
  | { readonly kind: "listing" | "entry" | "file"; readonly own: boolean; readonly path: string }
  /** Never changes. */
  | { readonly kind: "revision" }
  | { readonly kind: "other" };

const other: CachedRead = { kind: "other" };

/** Tells from its key what a query has read; nothing when it is no query of the workspace's files. */
export function cachedReadOf(
  key: QueryKey,
  workspaceId: string,
  repositoryId: string,
): CachedRead | undefined {
  const [subject, workspace, first, second, third] = key;
  if (workspace !== workspaceId) return undefined;
  const scope = `zmfs:${repositoryId}`;
  if (subject === "directory")
    return typeof first === "string" ? { kind: "entry", own: second === scope, path: first } : other;
  if (subject !== "files") return undefined;
  if (first === "revision") return { kind: "revision" };
  if (first === "path" && typeof second === "string" && typeof third === "string") {
    const [, repository = "", ...more] = third.split(":");
    const [id, revision] = repository.split("@");
    if (revision || more.some((part) => part.startsWith("@"))) return { kind: "revision" };
    return { kind: "file", own: id === repositoryId, path: second };
  }
  return typeof first === "string" && typeof second === "boolean"
    ? { kind: "listing", own: third === scope, path: first }
    : other;
}

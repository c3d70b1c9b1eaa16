/*
 * Builds the cached requests that list skills, one for a repository and one for the built-in set,
 * and turns a listing's diagnostics into named entries. Both requests call the same service method
 * and share a freshness time. Neither is retried, so a failure reaches the screen without a delay.
 */
import { queryOptions } from "@tanstack/react-query";
import type { ListSkillsResponse } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { contextClient } from "~/pages/api/clients/context.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { readsFiles } from "~/pages/repositories/files-read.ts";

/** Built-in skills that only other skills call for. */
export const excludedBuiltInSkills: readonly string[] = ["media-workflows", "zumo-ui"];

/**
 * In milliseconds: a listing younger than 30 seconds is taken from the cache when a view mounts,
 * without a new request.
 */
const staleTime = 30_000;

/** The skills in a repository's Skills folder. */
export function skillLibraryQuery(workspaceId: string, repositoryId: string) {
  return queryOptions({
    queryKey: queryKeys.skillLibrary(workspaceId, repositoryId),
    queryFn: ({ signal }) => contextClient.listSkills({ workspaceId, repositoryId }, { signal }),
    meta: readsFiles(repositoryId, "/Skills", "content"),
    enabled: repositoryId !== "",
    staleTime,
    retry: false,
  });
}

/** The skills that every bot has. */
export function builtinSkillsQuery(workspaceId: string) {
  // The word "zumo" stands in the key where a repository's id would, which keeps this entry apart
  // from the repositories' listings.
  return queryOptions({
    queryKey: queryKeys.skillLibrary(workspaceId, "zumo"),
    queryFn: ({ signal }) => contextClient.listSkills({ workspaceId, builtin: true }, { signal }),
    enabled: workspaceId !== "",
    staleTime,
    retry: false,
  });
}

interface InvalidSkill {
  readonly name: string;
  readonly reason: string;
}

/** The skills whose SKILL.md the service couldn't make sense of. */
export function invalidSkills(
  listing: Pick<ListSkillsResponse, "diagnostics"> | undefined,
): readonly InvalidSkill[] {
  // "/Skills/takes/SKILL.md" gives "takes"; a deeper path such as "/Skills/a/b/SKILL.md" gives no
  // name and is dropped, as are diagnostics with another code.
  return (listing?.diagnostics ?? []).flatMap(({ code, path, message }) => {
    const name = /^\/Skills\/([^/]+)\/SKILL\.md$/.exec(path)?.[1];
    return code === "invalid_skill" && name ? [{ name, reason: message }] : [];
  });
}

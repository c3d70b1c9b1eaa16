/*
 * Searches a workspace's repositories for files and for moments in their media, one page at a
 * time, and shapes file hits for display in lists. Both queries hand the token of one page to the
 * request for the next, and both pass their hits through withAbsolutePath before they are cached,
 * so readers of the cache meet one form of path.
 */
import { create } from "@bufbuild/protobuf";
import { infiniteQueryOptions, keepPreviousData } from "@tanstack/react-query";
import type { FileMatch } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { KitInfoSchema } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { contextClient } from "~/pages/api/clients/context.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { withSlash } from "~/pages/base/workspace-path.ts";
import { type FileEntry, placeholderFileEntry } from "./file-entry.ts";
import { isKitName } from "./kinds/kit-paths.ts";
import { isSkillFolderPath } from "./skill-paths.ts";

const filesAtOnce = 30;
const momentsAtOnce = 25;

export function fileSearchQuery(workspaceId: string, repositoryIds: readonly string[], query: string) {
  // The key holds the first repository and also the whole list joined by commas, so the same
  // repositories in another order are cached apart.
  return infiniteQueryOptions({
    queryKey: queryKeys.repositoryFiles(repositoryIds[0] ?? "", query, repositoryIds.join(",")),
    queryFn: async ({ pageParam: pageToken, signal }) => {
      const request = {
        workspaceId,
        repositoryIds: [...repositoryIds],
        query,
        pageSize: filesAtOnce,
        pageToken,
      };
      const { files, nextPageToken } = await contextClient.searchRepositoryFiles(request, { signal });
      return { files: files.map(withAbsolutePath), nextPageToken };
    },
    initialPageParam: "",
    // The service marks the last page with an empty token; undefined is what tells the query that
    // no page follows.
    getNextPageParam: ({ nextPageToken }) => nextPageToken || undefined,
    enabled: query !== "" && repositoryIds.length > 0,
    // What was found for the last letters stays until the next ones are answered.
    placeholderData: keepPreviousData,
    staleTime: 10_000,
    retry: false,
  });
}

/**
 * Unlike the file search, this shows no earlier results while a new query loads, and its answers
 * stay fresh for 30 seconds instead of 10.
 */
export function momentSearchQuery(workspaceId: string, repositoryIds: readonly string[], query: string) {
  return infiniteQueryOptions({
    queryKey: queryKeys.repositoryMedia(repositoryIds[0] ?? "", query, repositoryIds.join(",")),
    queryFn: async ({ pageParam: pageToken, signal }) => {
      const request = {
        workspaceId,
        repositoryIds: [...repositoryIds],
        query,
        pageSize: momentsAtOnce,
        pageToken,
      };
      const { results, nextPageToken } = await contextClient.searchRepositoryMedia(request, { signal });
      return { results: results.map(withAbsolutePath), nextPageToken };
    },
    initialPageParam: "",
    getNextPageParam: ({ nextPageToken }) => nextPageToken || undefined,
    enabled: query !== "" && repositoryIds.length > 0,
    staleTime: 30_000,
    retry: false,
  });
}

/** What was found, as lists of files show it. */
export function searchHitEntry(workspaceId: string, { path, contentId, directory }: FileMatch): FileEntry {
  const entry = placeholderFileEntry(workspaceId, path, contentId);
  if (!directory) return entry;
  // The folder's name alone decides this, so the KitInfo holds nothing but default values: it
  // marks the entry as a kit without describing it.
  const kit = isKitName(entry.name) ? create(KitInfoSchema) : undefined;
  return { ...entry, directory, content: undefined, kit, skill: isSkillFolderPath(path) };
}

/** The search names files from their repository's root, with a slash or without. */
export function withAbsolutePath<Found extends { readonly path: string }>(found: Found): Found {
  // Makes a copy with the other fields kept, so the service's own message stays unchanged.
  return { ...found, path: withSlash(found.path) };
}

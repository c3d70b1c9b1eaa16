import { queryOptions } from "@tanstack/react-query";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { Repository } from "./branches.ts";
import type { FileEntry } from "./file-entry.ts";
import { readThumbnail } from "./thumbnails.ts";

/** Shortly before the addresses of pictures end. */
const lifetimeMs = 55 * 60_000;

export function thumbnailQuery({ workspaceId = "", repoId = "" }: Repository, contentId: string) {
  return queryOptions({
    queryKey: queryKeys.zmfsThumbnail(repoId, contentId),
    queryFn: () => readThumbnail({ workspaceId, repoId }, contentId),
    enabled: repoId !== "" && contentId !== "",
    staleTime: ({ state: { data } }) => (data?.pending ? 0 : lifetimeMs),
    refetchInterval: ({ state: { data } }) => (data?.url ? lifetimeMs : false),
    retry: false,
  });
}

/** The content whose small picture stands for an entry; empty when there is none. */
export function thumbnailContentId({ content, kit }: FileEntry): string {
  if (content?.thumbhash) return content.id;
  return kit && kit.coverThumbhash.length > 0 ? kit.coverContentId : "";
}

import { queryOptions } from "@tanstack/react-query";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { Repository } from "./branches.ts";
import { type FileEntry, rawEntryOf } from "./file-entry.ts";
import { readThumbnail } from "./thumbnails.ts";

/** Shortly before the addresses of pictures end. */
const lifetimeMs = 55 * 60_000;

export function thumbnailQuery({ workspaceId, repoId }: Repository, contentId: string) {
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
export function thumbnailContentId(file: FileEntry): string {
  const { content, kit } = file;
  if (content?.thumbhash) return content.id;
  // Search results don't say whether there is a picture, so it is asked for.
  if (content && !rawEntryOf(file) && /^(?:image|video)\//.test(content.mimeType)) return content.id;
  return kit && kit.coverThumbhash.length > 0 ? kit.coverContentId : "";
}

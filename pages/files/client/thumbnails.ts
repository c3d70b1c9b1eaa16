import { RenditionStatus } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { fileClient } from "~/pages/api/clients.ts";
import { urlWithToken } from "~/pages/platform/media.ts";
import type { Repository } from "./branches.ts";

interface Thumbnail {
  readonly url: string;
  /** Of a document with pages. */
  readonly pages: number;
}

/** The small picture of a content; nothing while there is none. */
export async function readThumbnail(
  repository: Repository,
  contentId: string,
  signal: AbortSignal,
): Promise<Thumbnail | undefined> {
  const answer = await fileClient.getThumbnails({ repository, contentIds: [contentId] }, { signal });
  const found = answer.thumbnails.find((one) => one.contentId === contentId);
  if (found?.status !== RenditionStatus.READY || !found.url) return undefined;
  return { url: urlWithToken(found.url, answer.token), pages: found.pages };
}

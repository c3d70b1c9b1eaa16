import { RenditionStatus } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { fileClient } from "~/pages/api/clients.ts";
import { urlWithToken } from "~/pages/platform/media.ts";
import type { Repository } from "./branches.ts";

interface Thumbnail {
  /** Empty while there is none. */
  readonly url: string;
  /** It is still being made. */
  readonly pending: boolean;
  /** Of a document with pages. */
  readonly pages: number;
}

/** The small picture of a content. */
export async function readThumbnail(
  repository: Repository,
  contentId: string,
  signal: AbortSignal,
): Promise<Thumbnail> {
  const answer = await fileClient.getThumbnails({ repository, contentIds: [contentId] }, { signal });
  const found = answer.thumbnails.find((one) => one.contentId === contentId);
  const isReady = found?.status === RenditionStatus.READY && found.url !== "";
  return {
    url: isReady ? urlWithToken(found.url, answer.token) : "",
    pending: found?.status === RenditionStatus.PENDING,
    pages: found?.pages ?? 0,
  };
}

import { picturesAtOnce } from "~/packages/agreed/limits.ts";
import {
  type RenditionProblem,
  RenditionStatus,
  type ThumbnailRecord,
} from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { fileClient } from "~/pages/api/clients/file.ts";
import { urlWithToken } from "~/pages/platform/media.ts";
import type { Repository } from "./branches.ts";

export interface Thumbnail {
  /** Empty while there is none. */
  readonly url: string;
  /** It is still being made. */
  readonly pending: boolean;
  /** In pixels; 0 when unknown. */
  readonly width: number;
  readonly height: number;
  /** The blurred beginning of it. */
  readonly thumbhash: Uint8Array;
  /** Of a document with pages. */
  readonly pages: number;
  /** What pages can show of a document: a PDF, or a grid for a spreadsheet. Empty while there is none. */
  readonly renditionUrl: string;
  readonly renditionBytes: bigint;
  /** Why there is none. */
  readonly problem: RenditionProblem;
}

interface Batch {
  readonly wanted: Set<string>;
  readonly thumbnails: Promise<ReadonlyMap<string, Thumbnail>>;
}

/** What is asked for in the same turn goes out together, for each repository. */
const batches = new Map<string, Batch>();

/** The small picture of a content. */
export async function readThumbnail(repository: Repository, contentId: string): Promise<Thumbnail> {
  const key = repository.repoId;
  let batch = batches.get(key);
  if (!batch) {
    const wanted = new Set<string>();
    batch = { wanted, thumbnails: readBatch(repository, key, wanted) };
    batches.set(key, batch);
  }
  batch.wanted.add(contentId);
  const thumbnail = (await batch.thumbnails).get(contentId);
  if (!thumbnail) throw new Error("The thumbnail is not available.");
  return thumbnail;
}

async function readBatch(
  repository: Repository,
  key: string,
  wanted: ReadonlySet<string>,
): Promise<ReadonlyMap<string, Thumbnail>> {
  await new Promise((resolve) => setTimeout(resolve));
  batches.delete(key);
  const contentIds = [...wanted];
  const thumbnails = new Map<string, Thumbnail>();
  for (let at = 0; at < contentIds.length; at += picturesAtOnce) {
    const request = { repository, contentIds: contentIds.slice(at, at + picturesAtOnce) };
    const answer = await fileClient.getThumbnails(request);
    for (const record of answer.thumbnails)
      thumbnails.set(record.contentId, thumbnailOf(record, answer.token));
  }
  return thumbnails;
}

function thumbnailOf(record: ThumbnailRecord, token: string): Thumbnail {
  const { status, imageWidth: width, imageHeight: height, thumbhash } = record;
  const { pages, renditionBytes, problem } = record;
  const addressOf = (url: string) =>
    status === RenditionStatus.READY && url ? urlWithToken(url, token) : "";
  return {
    url: addressOf(record.url),
    pending: status === RenditionStatus.PENDING,
    width,
    height,
    thumbhash,
    pages,
    renditionUrl: addressOf(record.renditionUrl),
    renditionBytes,
    problem,
  };
}

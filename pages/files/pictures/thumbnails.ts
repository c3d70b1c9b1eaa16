import type { ThumbnailRecord } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { fileClient } from "~/pages/api/clients.ts";
import { urlWithToken } from "~/pages/platform/media.ts";
import type { Repository } from "../client/branches.ts";

interface Batch {
  readonly contentIds: Set<string>;
  readonly records: Promise<ReadonlyMap<string, ThumbnailRecord>>;
}

const askedAtOnce = 200;

/** What is asked for in the same turn goes out together. */
const batches = new Map<string, Batch>();

/** The service's small picture of a content. */
export async function fetchThumbnails(repository: Repository, contentId: string): Promise<ThumbnailRecord> {
  const key = repository.repoId ?? "";
  let batch = batches.get(key);
  if (!batch) {
    const contentIds = new Set<string>();
    batch = { contentIds, records: readBatch(repository, key, contentIds) };
    batches.set(key, batch);
  }
  batch.contentIds.add(contentId);
  const record = (await batch.records).get(contentId);
  if (!record) throw new Error("The thumbnail is not available.");
  return record;
}

async function readBatch(
  repository: Repository,
  key: string,
  wanted: ReadonlySet<string>,
): Promise<ReadonlyMap<string, ThumbnailRecord>> {
  await new Promise((resolve) => setTimeout(resolve));
  batches.delete(key);
  const contentIds = [...wanted];
  const records = new Map<string, ThumbnailRecord>();
  for (let at = 0; at < contentIds.length; at += askedAtOnce) {
    const request = { repository, contentIds: contentIds.slice(at, at + askedAtOnce) };
    const { thumbnails, token } = await fileClient.getThumbnails(request);
    const resolved = (url: string): string => url && urlWithToken(url, token);
    for (const record of thumbnails)
      records.set(record.contentId, {
        ...record,
        url: resolved(record.url),
        renditionUrl: resolved(record.renditionUrl),
      });
  }
  return records;
}

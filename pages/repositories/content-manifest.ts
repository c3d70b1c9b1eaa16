import type { MessageInitShape } from "@bufbuild/protobuf";
import type { ContentManifestSchema } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { type Digester, ownDigester, startDigester } from "./slice-digests.ts";

/** What a file consists of: slices that the service tells apart by their digests. */
export type ContentManifest = MessageInitShape<typeof ContentManifestSchema> & {
  readonly totalLength: bigint;
  readonly chunks: readonly { readonly digest: string; readonly length: bigint }[];
};

/** Hears, in words for people, how far an upload has come. */
export type Progress = (text: string) => void;

export const sliceBytes = 8 * 1024 * 1024;

/** More slices at once would only wait for the disk, and each takes its room in memory. */
const slicesAtOnce = 4;

/** Reads a file slice by slice, so that no more than a few are ever held. */
export async function contentManifestOf(
  file: File,
  signal?: AbortSignal,
  progress?: Progress,
): Promise<ContentManifest> {
  const offsets = Array.from({ length: Math.ceil(file.size / sliceBytes) }, (_, index) => index * sliceBytes);
  const chunks: { digest: string; length: bigint }[] = [];
  // One slice is hashed before a worker has started. Several workers read several times as fast as one.
  const start = offsets.length > 1 ? startDigester : () => ownDigester;
  const digesters = Array.from({ length: Math.min(slicesAtOnce, offsets.length) }, start);
  const left = offsets.entries();
  const readOn = async (digester: Digester): Promise<void> => {
    for (const [index, offset] of left) {
      signal?.throwIfAborted();
      progress?.(`Preparing ${file.name}… ${Math.floor((offset / file.size) * 100)}%`);
      const slice = file.slice(offset, offset + sliceBytes);
      chunks[index] = { digest: await digester.digest(slice), length: BigInt(slice.size) };
    }
  };
  try {
    await Promise.all(digesters.map(readOn));
  } finally {
    for (const digester of digesters) digester.close();
  }
  return { totalLength: BigInt(file.size), chunks };
}

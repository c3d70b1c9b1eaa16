import type { MessageInitShape } from "@bufbuild/protobuf";
import type { ContentManifestSchema } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { digestOf } from "./digest.ts";

/** What a file consists of: slices that the service tells apart by their digests. */
export type ContentManifest = MessageInitShape<typeof ContentManifestSchema> & {
  readonly totalLength: bigint;
  readonly chunks: readonly { readonly digest: string; readonly length: bigint }[];
};

/** Hears, in words for people, how far an upload has come. */
export type Progress = (text: string) => void;

export const sliceBytes = 8 * 1024 * 1024;

/** Reads a file slice by slice, so that no more than one is ever held. */
export async function contentManifestOf(
  file: File,
  signal?: AbortSignal,
  progress?: Progress,
): Promise<ContentManifest> {
  const chunks: { digest: string; length: bigint }[] = [];
  for (let offset = 0; offset < file.size; offset += sliceBytes) {
    signal?.throwIfAborted();
    progress?.(`Preparing ${file.name}… ${Math.floor((offset / file.size) * 100)}%`);
    const bytes = await file.slice(offset, offset + sliceBytes).arrayBuffer();
    chunks.push({ digest: await digestOf(bytes), length: BigInt(bytes.byteLength) });
  }
  return { totalLength: BigInt(file.size), chunks };
}

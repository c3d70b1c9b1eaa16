import { createHash } from "node:crypto";
import { createReadStream, existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { Code } from "@connectrpc/connect";
import type { ContentManifest } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { Cloud } from "../cloud.ts";
import type { AdmissionRecord, ChunkRecord, NodeRecord, RepositoryRecord } from "../records.ts";
import { refusal } from "../refusal.ts";
import { fileId } from "./repositories.ts";

const chunkSize = 8 * 1024 * 1024;

/** Bytes are kept in chunks, each in a file named after its digest. */
export function hasChunk(cloud: Cloud, digest: string): boolean {
  return existsSync(chunkFile(cloud, digest));
}

export function keepChunk(cloud: Cloud, bytes: Uint8Array): ChunkRecord {
  const digest = digestOf(bytes);
  const file = chunkFile(cloud, digest);
  if (!existsSync(file)) {
    mkdirSync(join(cloud.folder, "chunks"), { recursive: true });
    // A crash must not leave half a chunk under a digest that vouches for all of it.
    writeFileSync(`${file}.new`, bytes);
    renameSync(`${file}.new`, file);
  }
  return { digest, length: bytes.length };
}

/** Begins an upload of what a manifest declares. */
export function admit(
  cloud: Cloud,
  repository: RepositoryRecord,
  manifest: ContentManifest | undefined,
): AdmissionRecord {
  const chunks = (manifest?.chunks ?? []).map(({ digest, length }) => ({ digest, length: Number(length) }));
  const length = Number(manifest?.totalLength ?? 0n);
  const isWhole = chunks.every(
    (chunk, index) =>
      /^[0-9a-f]{64}$/.test(chunk.digest) &&
      (index < chunks.length - 1
        ? chunk.length === chunkSize
        : chunk.length > 0 && chunk.length <= chunkSize),
  );
  if (!isWhole || chunks.reduce((sum, chunk) => sum + chunk.length, 0) !== length)
    throw refusal(Code.InvalidArgument, "This file’s description is damaged. Try again.");
  return addAdmission(cloud, repository, chunks, "pending");
}

/** Stores bytes that are at hand, as the content of a file. */
export function store(cloud: Cloud, repository: RepositoryRecord, bytes: Uint8Array): AdmissionRecord {
  const chunks: ChunkRecord[] = [];
  for (let at = 0; at < bytes.length; at += chunkSize)
    chunks.push(keepChunk(cloud, bytes.subarray(at, at + chunkSize)));
  return addAdmission(cloud, repository, chunks, "ready");
}

function addAdmission(
  cloud: Cloud,
  repository: RepositoryRecord,
  chunks: readonly ChunkRecord[],
  state: AdmissionRecord["state"],
): AdmissionRecord {
  const admission: AdmissionRecord = {
    id: fileId(),
    repositoryId: repository.id,
    state,
    contentId: digestOf(chunks.map((chunk) => chunk.digest).join("\n")),
    length: chunks.reduce((sum, chunk) => sum + chunk.length, 0),
    chunks,
  };
  cloud.state.admissions[admission.id] = admission;
  cloud.changed();
  return admission;
}

/** The id that a content of a single chunk gets. */
export function contentIdOf(bytes: Uint8Array): string {
  return digestOf(digestOf(bytes));
}

/** The whole content; for small files and previews only. */
export function readContent(cloud: Cloud, { chunks }: AdmissionRecord): Buffer {
  return Buffer.concat(chunks.map((chunk) => readFileSync(chunkFile(cloud, chunk.digest))));
}

/** The content of a file; nothing for a folder, and for what isn't there. */
export function contentOf(cloud: Cloud, node: NodeRecord | undefined): Buffer | undefined {
  const admission = cloud.state.admissions[node?.admissionId ?? ""];
  return admission && readContent(cloud, admission);
}

/** The bytes from `start` up to but without `end`, chunk by chunk. */
export async function* streamContent(
  cloud: Cloud,
  { chunks }: AdmissionRecord,
  start: number,
  end: number,
): AsyncGenerator<Buffer> {
  let offset = 0;
  for (const { digest, length } of chunks) {
    const [from, to] = [Math.max(start - offset, 0), Math.min(end - offset, length)];
    offset += length;
    if (from < to) yield* createReadStream(chunkFile(cloud, digest), { start: from, end: to - 1 });
  }
}

function chunkFile(cloud: Cloud, digest: string): string {
  return join(cloud.folder, "chunks", digest);
}

function digestOf(bytes: Uint8Array | string): string {
  return createHash("sha256").update(bytes).digest("hex");
}

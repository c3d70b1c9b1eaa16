import { Code, ConnectError } from "@connectrpc/connect";
import type { UploadPart } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { fileClient } from "~/pages/api/clients/file.ts";
import { WordedError } from "~/pages/api/errors.ts";
import type { RepositorySource } from "./branches.ts";
import { type ContentManifest, type Progress, sliceBytes } from "./content-manifest.ts";
import { type PartOutcome, putUploadPart, TransferFailure } from "./put-part.ts";
import { type RetryRequest, withRetryRequest } from "./retries.ts";
import { sendUploadParts } from "./upload-parts.ts";

/** How a write names its content: a finished upload, or for an empty file what it consists of. */
export type UploadedContent =
  | { readonly case: "uploadId"; readonly value: string }
  | { readonly case: "manifest"; readonly value: ContentManifest };

type Commit<Answer> = (content: UploadedContent, request: RetryRequest) => Promise<Answer>;

interface Upload<Answer> {
  readonly source: RepositorySource;
  readonly manifest: ContentManifest;
  /** Left out for bytes that the service should still hold. */
  readonly file?: File;
  readonly name: string;
  /** Makes the write that the content is for. */
  readonly commit: Commit<Answer>;
  readonly signal?: AbortSignal;
  readonly progress?: Progress | undefined;
}

const batchSize = 128;
/** Larger files are checked batch by batch, so that a lost part doesn't show only at the very end. */
const uncheckedSlices = 1024;
const mostSenders = 4;

/** Brings a file's bytes to the service, except those it holds already, and commits them. */
export async function uploadOrSave<Answer>(upload: Upload<Answer>): Promise<Answer> {
  const { source, manifest, file, name, commit, signal, progress } = upload;
  const count = manifest.chunks.length;
  if (count === 0)
    return withRetryRequest(
      source.repository,
      (request) => commit({ case: "manifest", value: manifest }, request),
      signal,
    );
  let stored = 0;
  progress?.(`Uploading ${name}… 0%`);
  return runUploadSession({
    source,
    manifest,
    signal,
    send: (part, stop) => {
      if (!file) throw new WordedError("This version's content is no longer stored.");
      const start = part.index * sliceBytes;
      return putUploadPart(part, file.slice(start, start + Number(part.length)), stop);
    },
    onStored: () => {
      stored += 1;
      progress?.(`Uploading ${name}… ${Math.min(100, Math.floor((stored / count) * 100))}%`);
    },
    commit: (content, request) => {
      progress?.(`Saving ${name}…`);
      return commit(content, request);
    },
  });
}

interface Session<Answer> extends Pick<Upload<Answer>, "source" | "manifest" | "commit" | "signal"> {
  readonly send: (part: UploadPart, signal: AbortSignal) => Promise<PartOutcome>;
  readonly onStored: () => void;
}

async function runUploadSession<Answer>(options: Session<Answer>): Promise<Answer> {
  const { source, manifest, commit, signal, send, onStored } = options;
  const { repository, branchId } = source;
  const begun = await withRetryRequest(
    repository,
    (request) =>
      fileClient.beginUploads(
        { repository, request, branchId, manifests: [manifest], direct: false },
        { signal },
      ),
    signal,
  );
  const [first] = begun.uploads;
  if (!first?.upload) throw new TransferFailure();
  const { upload } = first;

  const session = new AbortController();
  const stop = (): void => session.abort(signal?.reason);
  if (signal?.aborted) stop();
  else signal?.addEventListener("abort", stop);
  const call = { signal: session.signal };

  const listed = new Map(first.parts.map((part) => [part.index, part]));
  const prepare = async (indexes: readonly number[]): Promise<readonly UploadPart[]> => {
    const known = indexes.flatMap((index) => listed.get(index) ?? []);
    if (known.length === indexes.length) {
      for (const index of indexes) listed.delete(index);
      return known;
    }
    const answer = await withRetryRequest(
      repository,
      (request) =>
        fileClient.prepareParts({ upload, request, partIndexes: [...indexes], direct: false }, call),
      session.signal,
    );
    return answer.parts;
  };
  const tuning = { senders: mostSenders };
  const sendParts = (indexes: readonly number[]): Promise<void> =>
    sendUploadParts({
      indexes,
      tuning,
      prepare,
      send: (part) => send(part, session.signal),
      session,
      onStored,
    });
  const missingOf = async (stored: readonly number[]): Promise<readonly number[]> => {
    const answer = await withRetryRequest(
      repository,
      (request) => fileClient.prepareParts({ upload, request, stored: [...stored] }, call),
      session.signal,
    );
    return answer.missing;
  };
  const save = (): Promise<Answer> =>
    withRetryRequest(
      repository,
      (request) => commit({ case: "uploadId", value: upload.admissionId }, request),
      signal,
    );

  try {
    const indexes = manifest.chunks.map((_, index) => index);
    for (let at = 0; at < indexes.length; at += batchSize) {
      const batch = indexes.slice(at, at + batchSize);
      await sendParts(batch);
      if (indexes.length <= uncheckedSlices) continue;
      const missing = await missingOf(batch);
      if (missing.length === 0) continue;
      await sendParts(missing);
      if ((await missingOf(missing)).length > 0) throw new TransferFailure();
    }
    try {
      return await save();
    } catch (error) {
      const incomplete = incompletePartsOf(error);
      if (incomplete.length === 0) throw error;
      await sendParts(incomplete);
      return await save();
    }
  } catch (error) {
    // Nobody waits for this: what the service doesn't hear of expires.
    withRetryRequest(repository, (request) => fileClient.cancelUpload({ upload, request })).catch(
      () => undefined,
    );
    throw error;
  } finally {
    signal?.removeEventListener("abort", stop);
  }
}

/** The parts that the service misses, when that is why it refused a commit. */
function incompletePartsOf(error: unknown): readonly number[] {
  if (!(error instanceof ConnectError) || error.code !== Code.FailedPrecondition) return [];
  const [, parts = ""] = /^UPLOAD_INCOMPLETE: upload=\S+ parts=([\d,]+)$/.exec(error.rawMessage) ?? [];
  return parts.split(",").filter(Boolean).map(Number);
}

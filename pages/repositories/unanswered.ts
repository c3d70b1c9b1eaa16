import { ConnectError } from "@connectrpc/connect";
import { isFromService } from "~/packages/agreed/retry-after.ts";
import type { EditResult } from "~/packages/api/gen/zumo/zmfs/v1/edit_pb.ts";
import type { RepositorySource } from "./branches.ts";
import { commitEdits, type FileEdit } from "./edits.ts";
import { type RetryRequest, retryOnRetryAfter, withRetryRequest } from "./retries.ts";

interface Write {
  readonly message: string;
  readonly edits: readonly FileEdit[];
  readonly request: RetryRequest;
  /** It replaces one certain version of a file: asked for again, it is the same write, whatever was saved since. */
  readonly isUnique?: boolean;
}

/** Writes that broke off, by their branch and by what the person wanted with them: they may have been applied. */
const unanswered = new Map<string, Map<string, Write>>();
/** The failures with which they broke off. */
const breaks = new WeakSet<object>();

/** Whether a change of files that has failed may have been made all the same. */
export function mayBeDone(failure: unknown): boolean {
  return failure instanceof Error && breaks.has(failure);
}

/** Applies edits that were prepared a moment ago, as the same request for as long as it has to be repeated. */
export function commitPrepared(
  source: RepositorySource,
  wanted: string,
  message: string,
  edits: readonly FileEdit[],
  signal?: AbortSignal,
): Promise<EditResult> {
  const commit = (request: RetryRequest) => commitNoted(source, wanted, { message, edits, request }, signal);
  return withRetryRequest(source.repository, commit, signal);
}

/** The content that a write has sent that broke off. */
export function unansweredContent(source: RepositorySource, wanted: string): readonly string[] {
  const edits = unansweredIn(source).get(wanted)?.edits ?? [];
  return edits.flatMap(({ edit }) =>
    edit?.case === "writeFile" && edit.value.content?.case === "uploadId" ? edit.value.content.value : [],
  );
}

/** Learns what became of a write that broke off; nothing when there is none, or when the service refuses it. */
export async function finishUnanswered(
  source: RepositorySource,
  wanted: string,
  signal?: AbortSignal,
): Promise<EditResult | undefined> {
  const earlier = unansweredIn(source).get(wanted);
  if (!earlier) return undefined;
  try {
    return await retryOnRetryAfter(() => commitNoted(source, wanted, earlier, signal), signal);
  } catch (error) {
    const isUnknown = unansweredIn(source).has(wanted);
    if (isUnknown || signal?.aborted) throw error;
    return undefined;
  }
}

/** Commits, and notes a write that breaks off for as long as nobody knows what became of it. */
export async function commitNoted(
  source: RepositorySource,
  wanted: string,
  write: Write,
  signal?: AbortSignal,
): Promise<EditResult> {
  const known = unansweredIn(source);
  try {
    const result = await commitEdits(source, write.message, write.edits, signal, write.request);
    known.delete(wanted);
    // The files have changed. Whoever asks for an earlier, broken-off write again means it anew, not the old request.
    for (const [other, { isUnique }] of known) if (!isUnique) known.delete(other);
    return result;
  } catch (error) {
    // An answer that can't be read says as little as one that got lost.
    if (error instanceof ConnectError && isFromService(error)) known.delete(wanted);
    else {
      known.set(wanted, write);
      if (error instanceof Error) breaks.add(error);
    }
    throw error;
  }
}

function unansweredIn({ repository, branchId }: RepositorySource): Map<string, Write> {
  const key = `${repository.repoId}/${branchId}`;
  const known = unanswered.get(key) ?? new Map<string, Write>();
  unanswered.set(key, known);
  return known;
}

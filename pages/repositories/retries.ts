import type { MessageInitShape } from "@bufbuild/protobuf";
import { retryAfterMs } from "~/packages/agreed/retry-after.ts";
import type { RetryRequestSchema } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { repositoryClient } from "~/pages/api/clients/repository.ts";
import { repeatWhenLost } from "~/pages/api/repeat.ts";
import { wait } from "~/pages/api/wait.ts";
import type { Repository } from "./branches.ts";
import { lastStoredAt } from "./put-part.ts";

/** Sent along with a write and with every repeat of it, so that the service applies it once. */
export type RetryRequest = MessageInitShape<typeof RetryRequestSchema>;

export async function issueRetryRequest(repository: Repository, signal?: AbortSignal): Promise<RetryRequest> {
  const { retryScope } = await repositoryClient.issueRetryScope({ repository }, { signal });
  return { retryScope, requestId: crypto.randomUUID() };
}

/** Repeats a call while its connection breaks, and for as long as the service asks to come back later. */
export async function retryOnRetryAfter<Answer>(
  call: () => Promise<Answer>,
  signal?: AbortSignal,
): Promise<Answer> {
  for (;;) {
    try {
      return await repeatWhenLost(call, { signal });
    } catch (error) {
      const delayMs = retryAfterMs(error);
      if (delayMs === undefined || signal?.aborted) throw error;
      await wait(delayMs, signal);
    }
  }
}

/** Uploads wait for the network: nobody stands by who could begin them again. */
const uploadPatienceMs = 10 * 60_000;

/** Repeats a step of an upload until the network is back. */
export function uploadPatiently<Answer>(step: () => Promise<Answer>, signal?: AbortSignal): Promise<Answer> {
  return repeatWhenLost(step, { signal, patienceMs: uploadPatienceMs, reachedAt: lastStoredAt });
}

export async function withRetryRequest<Answer>(
  repository: Repository,
  call: (request: RetryRequest) => Promise<Answer>,
  signal?: AbortSignal,
): Promise<Answer> {
  const request = await retryOnRetryAfter(() => issueRetryRequest(repository, signal), signal);
  return retryOnRetryAfter(() => call(request), signal);
}

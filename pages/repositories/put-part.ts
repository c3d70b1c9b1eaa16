import type { UploadPart } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { wait } from "~/pages/api/wait.ts";
import { apiUrl } from "~/pages/platform/media.ts";

/** "refused": the address isn't accepted any more. "slow": the store took too long. */
export type PartOutcome = "stored" | "refused" | "slow";

const putTimeoutMs = 300_000;
const repeatedStatuses: ReadonlySet<number> = new Set([429, 502, 503, 504]);
const mostAttempts = 7;
/** A store that timed out this often needs fewer parts at once, not more attempts. */
const mostGatewayTimeouts = 3;
const firstDelayMs = 500;

let storedAt = Number.NEGATIVE_INFINITY;

/** When the store last took a part, by `performance.now()`. */
export function lastStoredAt(): number {
  return storedAt;
}

export class TransferFailure extends Error {
  constructor(options?: ErrorOptions) {
    super("The file transfer failed.", options);
  }
}

export async function putUploadPart(
  { uploadUrl, uploadHeaders }: UploadPart,
  bytes: Blob,
  signal: AbortSignal,
): Promise<PartOutcome> {
  const put = (): Promise<Response> =>
    fetch(apiUrl(uploadUrl), {
      method: "PUT",
      headers: uploadHeaders,
      body: bytes,
      credentials: "omit",
      redirect: "error",
      signal: AbortSignal.any([signal, AbortSignal.timeout(putTimeoutMs)]),
    });
  let status: number;
  try {
    ({ status } = await fetchWithStatusRetry(put, signal));
  } catch (error) {
    if (!signal.aborted && error instanceof DOMException && error.name === "TimeoutError") return "slow";
    throw error;
  }
  if (status >= 200 && status < 300) {
    storedAt = performance.now();
    return "stored";
  }
  // The headers forbid writing a part twice: the store refuses the second time, since it has the part.
  if (status === 412 && Object.keys(uploadHeaders).length > 0) return "stored";
  if (status === 403) return "refused";
  if (status === 504) return "slow";
  throw new TransferFailure();
}

/** Repeats a request while the store is busy or can't be reached, with growing waits. */
async function fetchWithStatusRetry(
  request: () => Promise<Response>,
  signal: AbortSignal,
): Promise<Response> {
  for (let attempt = 1; ; attempt++) {
    try {
      const answer = await request();
      const most = answer.status === 504 ? mostGatewayTimeouts : mostAttempts;
      if (!repeatedStatuses.has(answer.status) || attempt >= most) return answer;
    } catch (error) {
      if (!(error instanceof TypeError) || signal.aborted || attempt >= mostAttempts) throw error;
    }
    await wait(firstDelayMs * 2 ** (attempt - 1) * (1 + Math.random()), signal);
  }
}

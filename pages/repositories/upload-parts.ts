import type { UploadPart } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { msOf } from "~/pages/base/nanoseconds.ts";
import { type PartOutcome, TransferFailure } from "./put-part.ts";

interface Batch {
  readonly indexes: readonly number[];
  /** How many parts go out at once; shared by all batches of a file, and lowered while the store is slow. */
  readonly tuning: { senders: number };
  /** Asks for signed addresses. */
  readonly prepare: (indexes: readonly number[]) => Promise<readonly UploadPart[]>;
  readonly send: (part: UploadPart) => Promise<PartOutcome>;
  /** Stops everything that this upload does. */
  readonly session: AbortController;
  readonly onStored: () => void;
  readonly now?: () => number;
}

const renewBeforeMs = 60_000;
const renewEveryMs = 60_000;

export async function sendUploadParts(batch: Batch): Promise<void> {
  const { indexes, tuning, prepare, send, session, onStored, now = Date.now } = batch;
  const { signal } = session;
  let queue = [...(await prepare(indexes))];
  let renewal: Promise<void> | undefined;
  let renewedAt = Number.NEGATIVE_INFINITY;
  let loops = 0;
  let stored = 0;
  const sends = new Set<{ peak: number }>();

  const renew = async (): Promise<void> => {
    const fresh = await prepare(queue.map(({ index }) => index));
    queue = queue.map((part) => fresh.find(({ index }) => index === part.index) ?? part);
  };
  const take = async (): Promise<UploadPart | undefined> => {
    const expiries = queue.filter(({ reused }) => !reused).map(({ expiresAtNs }) => expiresAtNs);
    const isExpiring = expiries.some((at) => msOf(at) - now() < renewBeforeMs);
    if (!renewal && isExpiring && now() - renewedAt > renewEveryMs) {
      renewedAt = now();
      renewal = renew().finally(() => (renewal = undefined));
    }
    await renewal;
    return signal.aborted ? undefined : queue.shift();
  };
  const again = async ({ index }: UploadPart): Promise<UploadPart> => {
    const part = (await prepare([index])).find((one) => one.index === index);
    if (!part) throw new TransferFailure();
    return part;
  };
  /** Also tells how many parts were under way at most while this one was. */
  const sendOne = async (part: UploadPart): Promise<readonly [PartOutcome, peak: number]> => {
    if (part.reused) return ["stored", 0];
    const own = { peak: 0 };
    sends.add(own);
    for (const one of sends) one.peak = Math.max(one.peak, sends.size);
    try {
      return [await send(part), own.peak];
    } finally {
      sends.delete(own);
    }
  };
  const store = async (part: UploadPart): Promise<void> => {
    let [outcome, peak] = await sendOne(part);
    if (outcome === "refused") [outcome, peak] = await sendOne(await again(part));
    switch (outcome) {
      case "stored":
        stored += 1;
        onStored();
        return;
      case "refused":
        throw new TransferFailure();
      case "slow":
        if (peak === 1) throw new TransferFailure();
        tuning.senders = Math.min(tuning.senders, Math.floor(peak / 2));
        queue.unshift(await again(part));
        return;
      default:
        outcome satisfies never;
    }
  };
  const loop = async (): Promise<void> => {
    try {
      for (let part = await take(); part; part = await take()) {
        await store(part);
        if (loops > tuning.senders) return;
      }
    } catch (error) {
      session.abort(error);
      throw error;
    } finally {
      loops -= 1;
    }
  };

  while (queue.length > 0 && !signal.aborted) {
    loops = Math.min(tuning.senders, queue.length);
    await Promise.all(Array.from({ length: loops }, loop));
  }
  signal.throwIfAborted();
  if (stored !== indexes.length) throw new TransferFailure();
}

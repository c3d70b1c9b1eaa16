import { RefusedBytes } from "~/pages/repositories/open-read.ts";

const firstBufferBytes = 4 * 1024 * 1024;

/** Reads all bytes behind an address; `onPercent` hears whole percents when the length is known. */
export async function fetchWithProgress(
  source: Blob | string,
  signal: AbortSignal | undefined,
  onPercent: (percent: number) => void,
  expectedBytes = 0,
): Promise<Uint8Array<ArrayBuffer>> {
  if (source instanceof Blob) return new Uint8Array(await source.arrayBuffer());
  const answer = await fetch(source, { credentials: "omit", signal: signal ?? null });
  if (!answer.ok || !answer.body) throw new RefusedBytes("The 3D file couldn't be downloaded.");
  const total = Number(answer.headers.get("content-length")) || expectedBytes;
  let buffer = new Uint8Array(total || firstBufferBytes);
  let received = 0;
  let reported = -1;
  for await (const chunk of answer.body) {
    if (received + chunk.length > buffer.length) {
      const larger = new Uint8Array(Math.max(buffer.length * 2, received + chunk.length));
      larger.set(buffer.subarray(0, received));
      buffer = larger;
    }
    buffer.set(chunk, received);
    received += chunk.length;
    const percent = total ? Math.min(99, Math.floor((received / total) * 100)) : -1;
    if (percent !== reported) onPercent(percent);
    reported = percent;
  }
  return received === buffer.length ? buffer : buffer.slice(0, received);
}

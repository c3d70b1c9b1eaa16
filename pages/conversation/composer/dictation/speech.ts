import { keepValues } from "~/pages/base/kept-values.ts";

/**
 * What was said, by recording and number of the part, in Base64, as the disk takes texts. A crash costs the last part
 * only. Writing all of a recording anew as it grows would hold up the page by the tenth minute.
 */
const parts = keepValues<string>("speech", { write: (part) => part, read: (part) => part });

export function keepSpeech(recordingId: string, part: Uint8Array): void {
  // The disk drops what is empty, and the parts after it would be out of reach.
  if (part.length > 0) parts.change([`${recordingId} ${partsOf(recordingId).length}`, part.toBase64()]);
}

export async function speechOf(recordingId: string): Promise<Uint8Array<ArrayBuffer>> {
  return new Blob(partsOf(recordingId).map((part) => Uint8Array.fromBase64(part))).bytes();
}

export function dropSpeech(recordingId: string): void {
  parts.change(...partsOf(recordingId).map((_, index) => [`${recordingId} ${index}`, undefined] as const));
}

function partsOf(recordingId: string): readonly string[] {
  const found: string[] = [];
  for (;;) {
    const part = parts.get(`${recordingId} ${found.length}`);
    if (part === undefined) return found;
    found.push(part);
  }
}

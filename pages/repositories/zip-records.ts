// What ZIP archives are made of. They come from anywhere: what isn't as it should be is an error.

const endSignature = 0x06_05_4b_50;
const endLength = 22;
/** How far from its end an archive's list is named at the most: a comment may follow. */
export const longestZipEnd = endLength + 65_535;
const recordSignature = 0x02_01_4b_50;
const recordLength = 46;
const headerSignature = 0x04_03_4b_50;
const headerLength = 30;
const stored = 0;
const deflated = 8;

/** Where an archive lists its files. */
interface ZipList {
  readonly count: number;
  readonly offset: number;
  readonly length: number;
  /** It has more files or bytes than this record can tell. */
  readonly isLong: boolean;
}

/** What the list says of one file. */
export interface ZipRecord {
  readonly name: string;
  readonly isEncrypted: boolean;
  readonly method: number;
  readonly checksum: number;
  /** Its size in the archive. */
  readonly packed: number;
  readonly size: number;
  /** Where its own header begins. */
  readonly offset: number;
}

/** Looks from the end of an archive, of which `tail` are the last bytes. */
export function findZipList(tail: Uint8Array): ZipList {
  const view = viewOf(tail);
  let at = tail.length - endLength;
  while (at >= 0 && view.getUint32(at, true) !== endSignature) at -= 1;
  if (at < 0) throw new Error("end");
  const count = view.getUint16(at + 10, true);
  const length = view.getUint32(at + 12, true);
  const offset = view.getUint32(at + 16, true);
  const isLong = count === 0xff_ff || length === 0xff_ff_ff_ff || offset === 0xff_ff_ff_ff;
  return { count, length, offset, isLong };
}

export function readZipList(list: Uint8Array, count: number): readonly ZipRecord[] {
  const view = viewOf(list);
  const records: ZipRecord[] = [];
  for (let at = 0; records.length < count;) {
    if (at + recordLength > list.length || view.getUint32(at, true) !== recordSignature)
      throw new Error("record");
    const nameEnd = at + recordLength + view.getUint16(at + 28, true);
    records.push({
      name: new TextDecoder().decode(list.subarray(at + recordLength, nameEnd)),
      isEncrypted: view.getUint16(at + 8, true) % 2 === 1,
      method: view.getUint16(at + 10, true),
      checksum: view.getUint32(at + 16, true),
      packed: view.getUint32(at + 20, true),
      size: view.getUint32(at + 24, true),
      offset: view.getUint32(at + 42, true),
    });
    at = nameEnd + view.getUint16(at + 30, true) + view.getUint16(at + 32, true);
  }
  return records;
}

/**
 * Unpacks a file whose own header is at the start of `bytes`, piece by piece, and no further than `longest`: what an
 * archive says of a size proves nothing.
 */
export async function* unpackZipped(
  { method, packed }: Pick<ZipRecord, "method" | "packed">,
  bytes: Uint8Array<ArrayBuffer>,
  longest: number,
): AsyncGenerator<Uint8Array<ArrayBuffer>, void> {
  const view = viewOf(bytes);
  if (view.getUint32(0, true) !== headerSignature) throw new Error("header");
  const start = headerLength + view.getUint16(26, true) + view.getUint16(28, true);
  const data = bytes.subarray(start, start + packed);
  if (data.length !== packed) throw new Error("short");
  if (method !== stored && method !== deflated) throw new Error("method");
  const pieces = new Blob([data]).stream();
  let length = 0;
  for await (const piece of method === stored
    ? pieces
    : pieces.pipeThrough(new DecompressionStream("deflate-raw"))) {
    length += piece.length;
    if (length > longest) throw new Error("size");
    yield piece;
  }
}

function viewOf(bytes: Uint8Array): DataView {
  return new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
}

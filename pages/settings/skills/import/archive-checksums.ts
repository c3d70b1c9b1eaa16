const endSignature = 0x06054b50;
const endLength = 22;
const longEndLocatorLength = 20;
const entrySignature = 0x02014b50;
const entryLength = 46;
/** Stands for an offset that the archive's longer end record tells. */
const elsewhere = 0xffffffff;

/** The checksum that a ZIP archive declares for each file, in the order of its list. The library that unpacks it has passed it. */
export function archiveChecksums(bytes: Uint8Array<ArrayBuffer>): readonly number[] {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  let end = bytes.length - endLength;
  while (view.getUint32(end, true) !== endSignature) end -= 1;
  let at = view.getUint32(end + 16, true);
  if (at === elsewhere) {
    const longEnd = Number(view.getBigUint64(end - longEndLocatorLength + 8, true));
    at = Number(view.getBigUint64(longEnd + 48, true));
  }
  const sums: number[] = [];
  while (view.getUint32(at, true) === entrySignature) {
    sums.push(view.getUint32(at + 16, true));
    const lengths = [28, 30, 32].map((field) => view.getUint16(at + field, true));
    at += lengths.reduce((sum, length) => sum + length, entryLength);
  }
  return sums;
}

const remainders = Uint32Array.from({ length: 256 }, (_, byte) => {
  let rest = byte;
  for (let bit = 0; bit < 8; bit++) rest = rest & 1 ? (rest >>> 1) ^ 0xedb88320 : rest >>> 1;
  return rest;
});

/** The CRC-32 of a file's bytes. */
export function checksum(bytes: Uint8Array): number {
  let sum = 0xffffffff;
  for (const byte of bytes) sum = (sum >>> 8) ^ remainders[(sum ^ byte) & 0xff]!;
  return ~sum >>> 0;
}

import {
  findZipList,
  longestZipEnd,
  readZipList,
  unpackZipped,
  type ZipRecord,
} from "~/pages/repositories/zip-records.ts";
import { stripXmlComments } from "./office-xml.ts";

/** Gives the bytes of a file from `start` up to `end`. */
export type RangeReader = (start: number, end: number) => Promise<Uint8Array<ArrayBuffer>>;

const megabyte = 1024 * 1024;

/** What the search for speaker notes may cost. Beyond any of these, a deck has none. */
export const pptxNotesLimits = {
  file: 64 * megabyte,
  firstTail: 16_384,
  secondTail: longestZipEnd,
  directory: 4 * megabyte,
  slides: 500,
  entry: 2 * megabyte,
  inflated: 32 * megabyte,
  fetched: 16 * megabyte,
  mergedGap: 16_384,
  fetchers: 6,
} as const;

/** One file in the archive. */
interface ZipEntry extends ZipRecord {
  /** Where the next one begins. */
  readonly next: number;
}

interface Chunk {
  readonly start: number;
  readonly bytes: Uint8Array<ArrayBuffer>;
}

interface ZipArchive {
  readonly entries: ReadonlyMap<string, ZipEntry>;
  readonly readRange: RangeReader;
  /** All that was read so far. */
  readonly chunks: Chunk[];
  /** How many more bytes may come out of it. */
  budget: number;
}

/** Reads what is in an archive from its end. Fails when it is one that this reader doesn't know. */
export async function openZip(size: number, read: RangeReader): Promise<ZipArchive> {
  const readRange: RangeReader = async (start, end) => {
    const bytes = await read(start, end);
    if (bytes.length !== end - start) throw new Error("range");
    return bytes;
  };
  const openFrom = async (tailLength: number): Promise<ZipArchive> => {
    const start = Math.max(0, size - tailLength);
    const tail = { start, bytes: await readRange(start, size) };
    const entries = await readDirectory(tail, size, readRange);
    return { entries, readRange, chunks: [tail], budget: pptxNotesLimits.inflated };
  };
  return openFrom(pptxNotesLimits.firstTail).catch(() => openFrom(pptxNotesLimits.secondTail));
}

async function readDirectory(
  tail: Chunk,
  size: number,
  readRange: RangeReader,
): Promise<ReadonlyMap<string, ZipEntry>> {
  const { count, length, offset, isLong } = findZipList(tail.bytes);
  if (isLong || length > pptxNotesLimits.directory || offset + length > size) throw new Error("directory");

  const bytes =
    offset >= tail.start
      ? tail.bytes.subarray(offset - tail.start, offset - tail.start + length)
      : await readRange(offset, offset + length);
  const records = readZipList(bytes, count).toSorted((one, other) => one.offset - other.offset);
  if (records.some(({ isEncrypted }) => isEncrypted)) throw new Error("encrypted");
  return new Map(
    records.map((record, index) => [record.name, { ...record, next: records[index + 1]?.offset ?? offset }]),
  );
}

/** The texts of some of an archive's files, in as few requests as makes sense; missing ones are left out. */
export async function readZipTexts(
  archive: ZipArchive,
  names: readonly string[],
): Promise<ReadonlyMap<string, string>> {
  const { chunks, readRange } = archive;
  const texts = new Map<string, string>();
  const take = async (entry: ZipEntry, { start, bytes }: Chunk) => {
    const text = await readEntry(entry, bytes.subarray(entry.offset - start, entry.next - start), archive);
    texts.set(entry.name, stripXmlComments(text));
  };

  const ranges: { readonly start: number; end: number; readonly entries: ZipEntry[] }[] = [];
  const entries = [...new Set(names)].flatMap((name) => archive.entries.get(name) ?? []);
  for (const entry of entries.toSorted((one, other) => one.offset - other.offset)) {
    const { offset, next } = entry;
    if (entry.size > pptxNotesLimits.entry || next <= offset) throw new Error("entry");
    const known = chunks.find(({ start, bytes }) => start <= offset && next <= start + bytes.length);
    const last = ranges.at(-1);
    if (known) await take(entry, known);
    else if (last && offset <= last.end + pptxNotesLimits.mergedGap) {
      last.end = Math.max(last.end, next);
      last.entries.push(entry);
    } else ranges.push({ start: offset, end: next, entries: [entry] });
  }
  const wanted = ranges.reduce((sum, { start, end }) => sum + end - start, 0);
  const fetched = chunks.reduce((sum, { bytes }) => sum + bytes.length, 0);
  if (wanted + fetched > pptxNotesLimits.fetched) throw new Error("size");

  const fetchNext = async (): Promise<void> => {
    const range = ranges.shift();
    if (!range) return;
    const chunk = { start: range.start, bytes: await readRange(range.start, range.end) };
    chunks.push(chunk);
    for (const entry of range.entries) await take(entry, chunk);
    await fetchNext();
  };
  await Promise.all(Array.from({ length: pptxNotesLimits.fetchers }, fetchNext));
  return texts;
}

/** `bytes` begin with the file's own header. */
async function readEntry(
  entry: ZipEntry,
  bytes: Uint8Array<ArrayBuffer>,
  archive: ZipArchive,
): Promise<string> {
  const decoder = new TextDecoder();
  let text = "";
  for await (const piece of unpackZipped(entry, bytes, pptxNotesLimits.entry)) {
    archive.budget -= piece.length;
    if (archive.budget < 0) throw new Error("budget");
    text += decoder.decode(piece, { stream: true });
  }
  return text + decoder.decode();
}

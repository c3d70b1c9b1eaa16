/*
 * Turns a crash dump into a copy that debuggers can still read but that has lost the person's
 * data. `scrubDump` reads the directory, cleans names and annotations stream by stream, then
 * checks registers and stacks word by word against the address ranges of the loaded modules, and
 * at last erases the other listed memory. All steps overwrite bytes in one shared `DataView`, so
 * offsets and the file's length stay valid. Stacks come before the erasing, which must know which
 * of them to spare.
 */
import { setImmediate as nextTurn } from "node:timers/promises";
import { isPlainPath, isSystemPath } from "~/src/shared/binaries.ts";

/** Written over every word that could be the person's data: easy to tell from an address in a debugger. */
const marker = 0x0defaced0defacedn;

const stream = {
  threads: 3,
  modules: 4,
  memory: 5,
  exception: 6,
  system: 7,
  memory64: 9,
  unloadedModules: 14,
  misc: 15,
  threadNames: 24,
  reporter: 0x43500001,
} as const;

/**
 * Any stream of another type is zeroed over its whole size. The memory streams are in the set
 * because `zeroMemory` deals with them at the end.
 */
const keptStreams: ReadonlySet<number> = new Set(Object.values(stream));
const bundleNames = ["Zumo.app", "Zumo Dev.app", "Zumo Local.app", "Zumo Desktop Test.app"];
const annotationKeys = ["prod", "ver", "plat", "ptype", "process_type", "_productName", "_version"];
const threadName = /^[A-Za-z0-9 ._:-]{1,64}$/;

/**
 * Addresses in the crashed process, `end` not included. They are bigints because a number can't
 * hold every 64-bit value exactly.
 */
interface Range {
  readonly start: bigint;
  readonly end: bigint;
}
interface Location {
  readonly type: number;
  readonly size: number;
  readonly rva: number;
}

/**
 * A copy of a minidump without the person's data: threads, modules and addresses of code stay, every other
 * word of memory goes. Nothing when the bytes are no minidump. Damaged files never make it fail: what lies
 * past the end reads as 0.
 */
export async function scrubDump(
  bytes: Uint8Array,
  bundles: readonly string[],
): Promise<Uint8Array | undefined> {
  // Besides sparing the caller's bytes, the copy has a buffer that starts at 0. A `Buffer` may be
  // a view into a larger one, where the file's offsets would point elsewhere.
  const dump = new DataView(Uint8Array.from(bytes).buffer);
  if (dump.byteLength < 32 || u32(dump, 0) !== 0x504d444d) return undefined;
  const streams = directory(dump);
  for (const one of streams) cleanStream(dump, one, bundles);

  const modules = streams
    .filter(({ type }) => type === stream.modules)
    .flatMap((one) => moduleRanges(dump, one));
  // `isInModule` searches by halves and needs this order.
  modules.sort((left, right) => (left.start < right.start ? -1 : 1));

  // Stacks are kept by thread id for the exception's context, and cleaned ones by file offset for
  // `zeroMemory`.
  const stacks = new Map<number, Range>();
  const cleaned = new Map<number, number>();
  for (const { rva } of streams.filter(({ type }) => type === stream.threads)) {
    for (const at of records(dump, rva + 4, u32(dump, rva), 48)) {
      const [start, size, stack] = [u64(dump, at + 24), u32(dump, at + 32), u32(dump, at + 36)];
      const range = { start, end: start + BigInt(size) };
      stacks.set(u32(dump, at), range);
      sanitizeContext(dump, u32(dump, at + 44), u32(dump, at + 40), range, modules);
      if (stack + size > dump.byteLength) continue;
      sanitizeStack(dump, start, stack, size, modules);
      cleaned.set(stack, size);
      // Lets other work have a turn between threads, since a large dump would otherwise hold up
      // the process.
      await nextTurn();
    }
  }

  // Comes after the threads, whose stacks it looks up by id. For an id that isn't there, only 0
  // and words into modules pass.
  for (const { rva } of streams.filter(({ type }) => type === stream.exception)) {
    if (rva + 168 > dump.byteLength) continue;
    zero(dump, rva + 16, 8);
    zero(dump, rva + 32, 128);
    sanitizeContext(dump, u32(dump, rva + 164), u32(dump, rva + 160), stacks.get(u32(dump, rva)), modules);
  }

  for (const one of streams) zeroMemory(dump, one, cleaned);
  return new Uint8Array(dump.buffer);
}

function directory(dump: DataView): readonly Location[] {
  return [...records(dump, u32(dump, 12), u32(dump, 8), 12)].map((at) => ({
    type: u32(dump, at),
    size: u32(dump, at + 4),
    rva: u32(dump, at + 8),
  }));
}

function cleanStream(dump: DataView, { type, size, rva }: Location, bundles: readonly string[]): void {
  if (!keptStreams.has(type)) zero(dump, rva, size);
  if (type === stream.modules)
    for (const at of records(dump, rva + 4, u32(dump, rva), 108)) cleanModule(dump, at, bundles);
  if (type === stream.unloadedModules) {
    const [header, entry, count] = [u32(dump, rva), u32(dump, rva + 4), u32(dump, rva + 8)];
    // An entry must reach past the name's offset at 20. This also rules out size 0, with which
    // `records` would never come nearer to the end of the file and would run through the whole
    // count.
    if (entry >= 24)
      for (const at of records(dump, rva + header, count, entry))
        sanitizeModuleName(dump, u32(dump, at + 20), bundles);
  }
  if (type === stream.threadNames)
    for (const at of records(dump, rva + 4, u32(dump, rva), 12))
      cleanThreadName(dump, Number(u64(dump, at + 4)));
  if (type === stream.reporter) sanitizeAnnotations(dump, rva, size);
}

function cleanModule(dump: DataView, at: number, bundles: readonly string[]): void {
  if (!sanitizeModuleName(dump, u32(dump, at + 20), bundles)) return;
  // The debugging record holds the path of the module a second time.
  const [size, record] = [u32(dump, at + 76), u32(dump, at + 80)];
  if (size <= 24 || record + size > dump.byteLength || u32(dump, record) !== 0x53445352) return;
  const name = bytesAt(dump, record + 24, size - 24);
  // The path ends at the first 0 byte; without one, the rest of the record is blanked.
  const end = name.indexOf(0);
  name.fill("_".charCodeAt(0), 0, end < 0 ? name.length : end);
}

/**
 * Leaves out modules of size 0: one that starts inside a larger module would hide it from
 * `isInModule`.
 */
function moduleRanges(dump: DataView, { rva }: Location): readonly Range[] {
  return [...records(dump, rva + 4, u32(dump, rva), 108)]
    .map((at) => ({ start: u64(dump, at), end: u64(dump, at) + BigInt(u32(dump, at + 8)) }))
    .filter(({ start, end }) => end > start);
}

/** Blanks what a module's path says of the person's folders; answers whether nothing of it is left. */
function sanitizeModuleName(dump: DataView, rva: number, bundles: readonly string[]): boolean {
  const name = utf16(dump, rva);
  if (name === undefined || u32(dump, rva) % 2 === 1) return false;
  if (isSystemPath(name)) return false;
  // The slash keeps a neighbour such as "Zumo.app2" from passing for "Zumo.app".
  const bundle = isPlainPath(name)
    ? bundles.find((path) => isOwnBundle(path) && name.startsWith(`${path}/`))
    : undefined;
  if (bundle?.startsWith("/Applications/")) return false;
  // For "/Users/ada/Downloads/Zumo.app" this is 21, so the name still begins with "Zumo.app".
  // Without a bundle the whole name goes.
  const blanked = bundle ? bundle.lastIndexOf("/") + 1 : name.length;
  underline(dump, rva, blanked);
  return blanked === name.length;
}

function isOwnBundle(path: string): boolean {
  return isPlainPath(path) && bundleNames.includes(path.slice(path.lastIndexOf("/") + 1));
}

function cleanThreadName(dump: DataView, rva: number): void {
  const name = utf16(dump, rva);
  if (name !== undefined && !threadName.test(name)) underline(dump, rva, name.length);
}

/** Keeps the words that lead a debugger through the calls: those into loaded code or into the stack itself. */
function sanitizeStack(
  dump: DataView,
  start: bigint,
  rva: number,
  size: number,
  modules: readonly Range[],
): void {
  const own = { start, end: start + BigInt(size) };
  // Words are aligned by their address in the process, not by their place in the file. A stack
  // from 0x1003 has 5 bytes before its first word, one from 0x1000 has none.
  const lead = Math.min(size, Number((8n - (start % 8n)) % 8n));
  // 43 aligned bytes give 5 words; the 3 left over can't be judged as an address and are zeroed
  // below.
  const words = Math.floor((size - lead) / 8);
  zero(dump, rva, lead);
  checkWords(dump, rva + lead, words, own, modules);
  zero(dump, rva + lead + words * 8, size - lead - words * 8);
}

/**
 * Cleans a thread's saved registers. Size and architecture bits choose between two known layouts;
 * of any other, only the first 4 bytes stay.
 */
function sanitizeContext(
  dump: DataView,
  rva: number,
  size: number,
  stack: Range | undefined,
  modules: readonly Range[],
): void {
  if (size < 4 || rva + size > dump.byteLength) return;
  const architecture = (offset: number) => u32(dump, rva + offset) & 0x00ff0000;
  if (size >= 912 && architecture(0) === 0x00400000) {
    // The 29 words end at 240. The four from there to 272 stay unchecked.
    checkWords(dump, rva + 8, 29, stack, modules);
    zero(dump, rva + 272, size - 272);
  } else if (size >= 1232 && architecture(48) === 0x00100000) {
    zero(dump, rva, 48);
    zero(dump, rva + 52, 4);
    zero(dump, rva + 72, 48);
    // The words at 152, 160 and 248 lie between the treated stretches and stay unchecked.
    checkWords(dump, rva + 120, 4, stack, modules);
    checkWords(dump, rva + 168, 10, stack, modules);
    zero(dump, rva + 256, size - 256);
  } else zero(dump, rva + 4, size - 4);
}

/**
 * Doesn't test the bounds, and `DataView` throws past the end, so callers first make sure that all
 * the words lie in the file.
 */
function checkWords(
  dump: DataView,
  rva: number,
  count: number,
  stack: Range | undefined,
  modules: readonly Range[],
): void {
  for (let at = rva; at < rva + count * 8; at += 8) {
    const word = dump.getBigUint64(at, true);
    const inStack = stack !== undefined && word >= stack.start && word < stack.end;
    if (word !== 0n && !inStack && !isInModule(word, modules)) dump.setBigUint64(at, marker, true);
  }
}

/**
 * Finds the last module that starts at or before the word and compares its end. With modules at
 * 0x1000 and 0x5000, the word 0x2000 leaves `low` at 1, so the first is tested; 0 means that the
 * word lies below them all.
 */
function isInModule(word: bigint, modules: readonly Range[]): boolean {
  let [low, high] = [0, modules.length];
  while (low < high) {
    const middle = (low + high) >>> 1;
    if (modules[middle]!.start <= word) low = middle + 1;
    else high = middle;
  }
  return low > 0 && word < modules[low - 1]!.end;
}

function sanitizeAnnotations(dump: DataView, rva: number, size: number): void {
  if (size < 52 || rva + size > dump.byteLength) return;
  cleanDictionary(dump, rva + 36);
  if (u32(dump, rva + 44) === 0) return;
  const links = u32(dump, rva + 48);
  for (const link of records(dump, links + 4, u32(dump, links), 12)) {
    const info = u32(dump, link + 8);
    if (info + 28 > dump.byteLength) continue;
    // These entries have no key to judge them by, so all of them go.
    for (const at of listed(dump, info + 4, 4)) zeroValue(dump, u32(dump, at));
    cleanDictionary(dump, info + 12);
    for (const at of listed(dump, info + 20, 12))
      if (!annotationKeys.includes(utf8(dump, u32(dump, at)))) zeroValue(dump, u32(dump, at + 8));
  }
}

function cleanDictionary(dump: DataView, location: number): void {
  for (const at of listed(dump, location, 8))
    if (!annotationKeys.includes(utf8(dump, u32(dump, at)))) zeroValue(dump, u32(dump, at + 4));
}

/** The entries of the counted list that a location (its size, then its offset) points to. */
function listed(dump: DataView, location: number, entrySize: number): Iterable<number> {
  const rva = u32(dump, location + 4);
  // Size 0 means no list. Its offset may then be 0 too, where the file's signature would be taken
  // for a count.
  return u32(dump, location) === 0 ? [] : records(dump, rva + 4, u32(dump, rva), entrySize);
}

function zeroMemory(dump: DataView, { type, rva }: Location, cleaned: ReadonlyMap<number, number>): void {
  if (type === stream.memory)
    for (const at of records(dump, rva + 4, u32(dump, rva), 16)) {
      const [size, range] = [u32(dump, at + 8), u32(dump, at + 12)];
      // A range may begin with a stack that is cleaned already and has to stay. Only what follows it is erased.
      const kept = cleaned.get(range) ?? 0;
      zero(dump, range + kept, size - kept);
    }
  if (type === stream.memory64) {
    // These records hold no offsets: their data lies back to back from one start, so each size
    // leads to the next range.
    let range = Number(u64(dump, rva + 8));
    for (const at of records(dump, rva + 16, Number(u64(dump, rva)), 16)) {
      const size = Number(u64(dump, at + 8));
      zero(dump, range, size);
      range += size;
    }
  }
}

/** The offsets of records that lie back to back, as many as the file really holds. */
function* records(dump: DataView, start: number, count: number, size: number): Generator<number> {
  // Measures the whole record against the end, so a damaged count of 0xffffffff stops there.
  for (let index = 0; index < count && start + (index + 1) * size <= dump.byteLength; index += 1)
    yield start + index * size;
}

function u32(dump: DataView, at: number): number {
  return at + 4 <= dump.byteLength ? dump.getUint32(at, true) : 0;
}

function u64(dump: DataView, at: number): bigint {
  return at + 8 <= dump.byteLength ? dump.getBigUint64(at, true) : 0n;
}

function utf16(dump: DataView, rva: number): string | undefined {
  const size = u32(dump, rva);
  return rva + 4 + size <= dump.byteLength
    ? Buffer.from(bytesAt(dump, rva + 4, size)).toString("utf16le")
    : undefined;
}

function utf8(dump: DataView, rva: number): string {
  return Buffer.from(bytesAt(dump, rva + 4, u32(dump, rva))).toString("utf8");
}

/**
 * Has no bounds check, so callers use it only after `utf16` has found the string inside the file.
 */
function underline(dump: DataView, rva: number, characters: number): void {
  for (let index = 0; index < characters; index += 1)
    dump.setUint16(rva + 4 + index * 2, "_".charCodeAt(0), true);
}

function zeroValue(dump: DataView, rva: number): void {
  zero(dump, rva + 4, u32(dump, rva));
}

function zero(dump: DataView, rva: number, size: number): void {
  bytesAt(dump, rva, size).fill(0);
}

/** A view of the bytes of a range that lie inside the file. */
function bytesAt(dump: DataView, rva: number, size: number): Uint8Array {
  // An offset past the buffer would throw, and a negative size, as `zeroMemory` may pass, becomes
  // an empty view.
  const start = Math.min(rva, dump.byteLength);
  return new Uint8Array(dump.buffer, start, Math.max(0, Math.min(size, dump.byteLength - start)));
}

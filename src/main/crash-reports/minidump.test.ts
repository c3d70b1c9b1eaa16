/*
 * Builds small minidumps by hand, runs them through `scrubDump` and reads the result at the
 * offsets noted while writing. That works because scrubbing overwrites bytes and moves nothing.
 * The filler is a recognisable text, so whatever slips through can be found by searching the
 * bytes.
 */
import { expect, test } from "vitest";
import { minidumpWriter, u32, u64 } from "../testing/minidump-writer.ts";
import { scrubDump } from "./minidump.ts";

const secret = "ada's plan";
const marker = 0x0defaced0defacedn;
/**
 * `heap` lies in neither the module nor the stack, so a pointer to it counts as data.
 */
const [code, stack, heap] = [0x1_0000_0000n, 0x7000_0000n, 0x6000_0000n];

/**
 * A string is stored as its length in bytes, which takes 4 bytes, and then the text.
 */
const textAt = (dump: Uint8Array, rva: number, encoding: "utf16le" | "utf8" = "utf16le") => {
  const bytes = Buffer.from(dump);
  return bytes.subarray(rva + 4, rva + 4 + bytes.readUInt32LE(rva)).toString(encoding);
};

const wordsAt = (dump: Uint8Array, rva: number, count: number) =>
  Array.from({ length: count }, (_, index) => Buffer.from(dump).readBigUInt64LE(rva + index * 8));

const secretWord = Buffer.from(secret).readBigUInt64LE();

test("a crashed thread keeps its addresses; its data, the heap and unknown streams go", async () => {
  const file = minidumpWriter();
  // In order: zero, an address in the module, one in this very stack, text, and a heap pointer.
  // The first three stay, the last two become the marker.
  const words = [0n, code + 16n, stack + 8n, secretWord, heap];
  // The three extra bytes make no whole word and have to be zeroed.
  const stackRva = file.put(Buffer.concat([u64(...words), Buffer.from("ada")]));
  const context = Buffer.alloc(912, secret);
  u32(0x00400003, 0x60000000).copy(context);
  u64(code + 4n, secretWord).copy(context, 8);
  u64(stack, code, stack + 16n, code + 8n).copy(context, 240);
  const contextRva = file.put(context);
  const heapRva = file.put(Buffer.from(secret));
  const name = file.text("/Applications/Zumo.app/Contents/MacOS/Zumo");
  // The module reaches from `code` to `code + 4096`, and the 84 zero bytes fill its record up to
  // 108.
  file.stream(4, u32(1), u64(code), u32(4096, 0, 0, name), Buffer.alloc(84));
  const size = words.length * 8 + 3;
  file.stream(3, u32(1), u32(7), Buffer.alloc(20), u64(stack), u32(size, stackRva, 912, contextRva));
  // The stack is listed here again at the same offset. It has to survive, while the heap's 10
  // bytes are erased.
  file.stream(5, u32(2), u64(stack), u32(size, stackRva), u64(heap), u32(secret.length, heapRva));
  // The exception names thread 7 and shares its context, which is therefore checked twice. The
  // second pass changes nothing more.
  const exceptionRva = file.stream(
    6,
    u32(7, 0, 11, 0),
    u64(heap, code + 8n),
    u32(2, 0),
    u64(...Array.from({ length: 15 }, () => secretWord)),
    u32(912, contextRva),
  );
  file.stream(0x4d7a0001, Buffer.from(secret));
  const given = file.finish();
  const before = Buffer.from(given);

  const dump = (await scrubDump(given, ["/Applications/Zumo.app"]))!;

  expect(given).toEqual(before);
  expect(wordsAt(dump, stackRva, 5)).toEqual([0n, code + 16n, stack + 8n, marker, marker]);
  expect(wordsAt(dump, contextRva + 8, 2)).toEqual([code + 4n, marker]);
  expect(wordsAt(dump, contextRva + 240, 4)).toEqual([stack, code, stack + 16n, code + 8n]);
  // The address at 24 stays between two cleared parts.
  expect(wordsAt(dump, exceptionRva + 16, 3)).toEqual([0n, code + 8n, 0n]);
  expect(textAt(dump, name)).toBe("/Applications/Zumo.app/Contents/MacOS/Zumo");
  expect(Buffer.from(dump).includes("ada")).toBe(false);
});

test("an x86 thread keeps where it was and loses the rest of its registers", async () => {
  const file = minidumpWriter();
  const context = Buffer.alloc(1232, secret);
  u32(0x0010001f).copy(context, 48);
  u64(stack, stack + 8n).copy(context, 152);
  u64(code).copy(context, 248);
  const rva = file.put(context);
  // The stack is 0 bytes long and there are no modules, so no checked word except 0 could pass.
  // The addresses expected below sit at offsets that aren't checked.
  file.stream(3, u32(1), u32(7), Buffer.alloc(20), u64(stack), u32(0, 0, 1232, rva));
  const dump = (await scrubDump(file.finish(), []))!;
  expect(wordsAt(dump, rva + 120, 6)).toEqual([marker, marker, marker, marker, stack, stack + 8n]);
  expect(wordsAt(dump, rva + 248, 2)).toEqual([code, 0n]);
  // Bytes 56 to 72 are left as they were and still hold filler, so the search starts behind them.
  expect(
    Buffer.from(dump)
      .subarray(rva + 72)
      .includes("ada"),
  ).toBe(false);
});

test.each([
  ["/usr/lib/libobjc.A.dylib", "/usr/lib/libobjc.A.dylib"],
  ["/Users/ada/Downloads/Zumo.app/Contents/MacOS/Zumo", "_____________________Zumo.app/Contents/MacOS/Zumo"],
  ["/Users/ada/plan.dylib", "_____________________"],
  ["/usr/lib/../../Users/ada", "________________________"],
])("the module %s is named %s", async (path, kept) => {
  const file = minidumpWriter();
  const name = file.text(path);
  const debug = Buffer.concat([u32(0x53445352), Buffer.alloc(20), Buffer.from("/Users/ada/plan\0")]);
  const record = file.put(debug);
  file.stream(
    4,
    u32(1),
    u64(code),
    u32(4096, 0, 0, name),
    Buffer.alloc(52),
    u32(debug.length, record),
    Buffer.alloc(24),
  );
  const unloaded = file.text(path);
  // The header gives its own size, the size of an entry and the number of entries.
  file.stream(14, u32(12, 24, 1), u64(code), u32(0, 0, 0, unloaded));
  const dump = (await scrubDump(file.finish(), ["/Users/ada/Downloads/Zumo.app"]))!;
  expect([textAt(dump, name), textAt(dump, unloaded)]).toEqual([kept, kept]);
  // The path in the debugging record is blanked only when the module's whole name was.
  expect(Buffer.from(dump).includes("/Users/ada/plan\0")).toBe(
    kept.includes("Zumo") || path.startsWith("/usr/lib/lib"),
  );
});

test("odd thread names and all but the listed annotations are blanked", async () => {
  const file = minidumpWriter();
  const names = [file.text("CrRendererMain"), file.text("ada@example.com")];
  file.stream(24, u32(2), ...names.flatMap((rva, index) => [u32(index), u64(BigInt(rva))]));
  const utf8 = (value: string) => file.text(value, "utf8");
  const [version, user, object, listed] = [utf8("45.8"), utf8("ada"), utf8("ada"), utf8("ada")];
  const simple = file.put(u32(2, utf8("_version"), version, utf8("user"), user));
  const objects = file.put(u32(1, utf8("url"), 1, object));
  const list = file.put(u32(1, listed));
  // After the first number come three pairs of size and offset: a list without keys, an empty
  // dictionary and the annotation objects.
  const info = file.put(u32(1, 8, list, 0, 0, 16, objects));
  const modules = file.put(u32(1, 0, 28, info));
  file.stream(0x43500001, Buffer.alloc(36), u32(20, simple, 16, modules));
  const dump = (await scrubDump(file.finish(), []))!;
  expect(names.map((rva) => textAt(dump, rva))).toEqual(["CrRendererMain", "_______________"]);
  expect(textAt(dump, version, "utf8")).toBe("45.8");
  // The lengths stay, so a cleared value reads as three zero characters.
  expect([user, object, listed].map((rva) => textAt(dump, rva, "utf8"))).toEqual([
    "\0\0\0",
    "\0\0\0",
    "\0\0\0",
  ]);
});

test("what isn't a minidump is refused, and a damaged one neither fails nor hangs", async () => {
  expect(await scrubDump(u32(0x504d444d), [])).toBeUndefined();
  expect(await scrubDump(Buffer.alloc(64), [])).toBeUndefined();
  const file = minidumpWriter();
  const all = 0xffff_ffff;
  // Counts, sizes and offsets in these streams all read as 0xffffffff, far past the end.
  for (const type of [3, 4, 5, 6, 9, 14, 24, 0x43500001]) file.stream(type, Buffer.alloc(200, 0xff));
  const damaged = Buffer.from(file.finish());
  // Offset 8 of the header holds the number of streams.
  damaged.writeUInt32LE(all, 8);
  expect(await scrubDump(damaged, [])).toHaveLength(damaged.length);
});

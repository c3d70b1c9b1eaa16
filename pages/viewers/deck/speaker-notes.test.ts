import { readFileSync } from "node:fs";
import { strToU8, zipSync, type Zippable } from "fflate";
import { describe, expect, test, vi } from "vitest";
import { decodeXmlEntities, xmlTags } from "./office-xml.ts";
import { notesSlideText, readPptxSpeakerNotes } from "./speaker-notes.ts";

interface Slide {
  readonly show?: string;
  readonly notes?: string;
}

const relation = (id: string, type: string, target: string) =>
  `<Relationship Id="${id}" Type="http://x/${type}" Target="${target}"/>`;
const body = (paragraphs: string) => `<p:notes><p:sp><p:ph type="body"/>${paragraphs}</p:sp></p:notes>`;

/** The parts of a presentation, as their texts. */
function deck(slides: readonly Slide[]): Record<string, string> {
  const parts: Record<string, string> = {
    "ppt/presentation.xml": slides.map((_, index) => `<p:sldId id="9" r:id="r${index}"/>`).join(""),
    "ppt/_rels/presentation.xml.rels": slides
      .map((_, index) => relation(`r${index}`, "slide", `slides/${index}.xml`))
      .join(""),
  };
  slides.forEach(({ show, notes }, index) => {
    parts[`ppt/slides/${index}.xml`] = `<p:sld${show === undefined ? "" : ` show="${show}"`}></p:sld>`;
    if (notes === undefined) return;
    parts[`ppt/slides/_rels/${index}.xml.rels`] = relation("n", "notesSlide", `../notes/${index}.xml`);
    parts[`ppt/notes/${index}.xml`] = body(`<a:p><a:t>${notes}</a:t></a:p>`);
  });
  return parts;
}

function zip(parts: Readonly<Record<string, string>>, more: Zippable = {}): Uint8Array<ArrayBuffer> {
  const files = Object.entries(parts).map(([name, text]) => [name, strToU8(text)] as const);
  return zipSync({ ...more, ...Object.fromEntries(files) });
}

function read(file: Uint8Array) {
  return readPptxSpeakerNotes(file.length, async (start, end) => new Uint8Array(file.slice(start, end)));
}

const two = deck([{ notes: "One" }, { show: "0", notes: "Two" }]);

test("reads the notes of each slide, and which of them are hidden", async () => {
  const slides = [{ notes: "Tea &amp; bread" }, { show: "0" }, { show: "false", notes: "" }, { show: "1" }];
  expect(await read(zip(deck(slides)))).toEqual([
    { hidden: false, notes: "Tea & bread" },
    { hidden: true, notes: "" },
    { hidden: true, notes: "" },
    { hidden: false, notes: "" },
  ]);
});

test("reads only the pieces it needs of a large file", async () => {
  const noise = Uint8Array.from({ length: 300_000 }, (_, index) => (index * 7919) % 251);
  const file = zip(two, {
    "ppt/media/film.mp4": [noise, { level: 0 }],
    "ppt/other.bin": [noise, { level: 0 }],
  });
  let length = 0;
  const notes = await readPptxSpeakerNotes(file.length, async (start, end) => {
    length += end - start;
    return new Uint8Array(file.slice(start, end));
  });
  expect(notes).toHaveLength(2);
  expect(length).toBeLessThan(40_000);
});

describe("gives nothing", () => {
  test("for a file beyond the limit, which it leaves alone", async () => {
    const readRange = vi.fn<() => Promise<Uint8Array<ArrayBuffer>>>().mockRejectedValue(new Error("offline"));
    expect(await readPptxSpeakerNotes(64 * 1024 * 1024 + 1, readRange)).toBeUndefined();
    expect(readRange).not.toHaveBeenCalled();
  });

  test("when the server sends more than it was asked for", async () => {
    const file = zip(two, { "a.bin": [new Uint8Array(80_000), { level: 0 }] });
    expect(await readPptxSpeakerNotes(file.length, async () => file)).toBeUndefined();
  });

  const damaged = (change: (view: DataView, directory: number) => void) => {
    const file = zip(two);
    const view = new DataView(file.buffer);
    change(view, view.getUint32(file.length - 6, true));
    return file;
  };
  test.each([
    ["an encrypted file in the archive", damaged((view, at) => view.setUint16(at + 8, 1, true))],
    ["an unknown compression", damaged((view, at) => view.setUint16(at + 10, 12, true))],
    ["a slide that is missing", zip({ ...two, "ppt/_rels/presentation.xml.rels": "" })],
    ["more slides than anybody shows", zip(deck(Array.from({ length: 501 }, () => ({}))))],
    ["a part that is larger than it says", swollen()],
    ["no archive at all", strToU8("The disk that this deck lay on has failed.")],
  ])("for %s", async (_, file) => {
    expect(await read(file)).toBeUndefined();
  });
});

test("finds the end of an archive behind a long comment", async () => {
  const file = zip(two);
  const comment = 60_000;
  const longer = new Uint8Array(file.length + comment);
  longer.set(file);
  new DataView(longer.buffer).setUint16(file.length - 2, comment, true);
  expect(await read(longer)).toHaveLength(2);
});

test("reads what an office program writes", async () => {
  const notes = await read(readFileSync("packages/samples/files/pitch.pptx"));
  expect(notes?.map(({ hidden }, index) => (hidden ? index + 1 : 0)).filter(Boolean)).toEqual([6, 9]);
  expect(notes?.[1]?.notes).toBe(
    "Say it slowly: we never leave the table.\n\nIf they ask about the workshop, it is on slide 6.",
  );
});

test.each([
  [
    "paragraphs and line breaks",
    body("<a:p><a:t>A</a:t><a:br/><a:t>B</a:t></a:p><a:p/><a:p><a:t>C</a:t></a:p><a:p/>"),
    "A\nB\n\nC",
  ],
  [
    "only the body",
    `<p:sp><p:ph type="sldNum"/><a:p><a:t>7</a:t></a:p></p:sp>${body("<a:p><a:t>A</a:t></a:p>")}`,
    "A",
  ],
  ["none without a body", "<p:sp><a:p><a:t>A</a:t></a:p></p:sp>", ""],
])("the text of notes: %s", (_, xml, text) => {
  expect(notesSlideText(xml)).toBe(text);
});

test.each([
  ["&#65;&#x2019;&#X41;", "A’A"],
  ["&#1114112; &nbsp; &lt;", "&#1114112; &nbsp; <"],
])("%s reads %s", (written, text) => {
  expect(decodeXmlEntities(written)).toBe(text);
});

test("a text made to be slow is read at once", () => {
  const start = process.cpuUsage();
  expect([...xmlTags('<a "'.repeat(200_000))]).toEqual([]);
  notesSlideText(`<p:ph ${"b".repeat(400_000)}>`);
  expect(process.cpuUsage(start).user).toBeLessThan(500_000);
});

/** Every tag of it has to be looked at. */
const heavySlide = `${"<a:p/>".repeat(150_000)}<p:sld/>`;

test("a slide that is listed hundreds of times takes no longer than once", async () => {
  const secondsFor = async (count: number) => {
    const parts = { ...deck([{}]), "ppt/slides/0.xml": heavySlide };
    const file = zip({ ...parts, "ppt/presentation.xml": '<p:sldId r:id="r0"/>'.repeat(count) });
    const start = performance.now();
    expect(await read(file)).toHaveLength(count);
    return performance.now() - start;
  };
  await secondsFor(1);
  expect(await secondsFor(500)).toBeLessThan(20 * (await secondsFor(1)));
});

test("the page has its turns while many heavy slides are read", async () => {
  const parts = deck(Array.from({ length: 20 }, () => ({})));
  const file = zip(
    Object.fromEntries(
      Object.entries(parts).map(([name, text]) => [name, /slides.\d/.test(name) ? heavySlide : text]),
    ),
  );
  const start = performance.now();
  let last = start;
  let longest = 0;
  const turns = setInterval(() => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  });
  expect(await read(file)).toHaveLength(20);
  clearInterval(turns);
  const end = performance.now();
  expect(Math.max(longest, end - last)).toBeLessThan((end - start) / 3);
});

/** The presentation's own text, which says it is small and isn't. */
function swollen(): Uint8Array<ArrayBuffer> {
  const file = zip({
    ...two,
    "ppt/presentation.xml": " ".repeat(3 * 1024 * 1024) + two["ppt/presentation.xml"]!,
  });
  const view = new DataView(file.buffer);
  const directory = view.getUint32(file.length - 6, true);
  view.setUint32(directory + 24, 100, true);
  return file;
}

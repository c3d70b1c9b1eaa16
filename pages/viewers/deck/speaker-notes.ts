import { yieldEvery } from "~/pages/base/yield-every.ts";
import {
  decodeXmlEntities,
  readRelationships,
  relationshipIdOf,
  relsPathOf,
  xmlAttributes,
  xmlTags,
} from "./office-xml.ts";
import { openZip, pptxNotesLimits, type RangeReader, readZipTexts } from "./zip-parts.ts";

export interface SlideNotes {
  /** Left out when the deck is presented. */
  readonly hidden: boolean;
  readonly notes: string;
}

/**
 * Reads the notes of each slide straight out of a presentation, a few pieces of the file at a time. Gives nothing when
 * anything about the file is unusual.
 */
export async function readPptxSpeakerNotes(
  size: number,
  readRange: RangeReader,
): Promise<readonly SlideNotes[] | undefined> {
  if (size > pptxNotesLimits.file) return undefined;
  try {
    return await readNotes(size, readRange);
  } catch {
    return undefined;
  }
}

const presentation = "ppt/presentation.xml";

async function readNotes(size: number, readRange: RangeReader): Promise<readonly SlideNotes[] | undefined> {
  const archive = await openZip(size, readRange);
  const main = await readZipTexts(archive, [presentation, relsPathOf(presentation)]);
  const parts = readRelationships(main.get(relsPathOf(presentation)) ?? "", presentation);
  const slides = [...xmlTags(main.get(presentation) ?? "")]
    .filter(({ close, name }) => !close && name === "sldId")
    .map(({ attributes }) => parts.get(relationshipIdOf(attributes))?.target ?? "");
  if (slides.length === 0 || slides.length > pptxNotesLimits.slides) return undefined;

  const texts = await readZipTexts(
    archive,
    slides.flatMap((slide) => [slide, relsPathOf(slide)]),
  );
  if (!slides.every((slide) => texts.has(slide))) return undefined;
  const facts = await takeApart(slides, (slide) => {
    const related = readRelationships(texts.get(relsPathOf(slide)) ?? "", slide);
    const notes = [...related.values()].find(({ type }) => type.endsWith("/notesSlide"))?.target ?? "";
    return { hidden: isHidden(texts.get(slide)!), notes };
  });
  const notesTexts = await readZipTexts(
    archive,
    [...facts.values()].map(({ notes }) => notes),
  );
  const notes = await takeApart(notesTexts.keys(), (part) => notesSlideText(notesTexts.get(part)!));
  return slides.map((slide) => {
    const { hidden, notes: part } = facts.get(slide)!;
    return { hidden, notes: notes.get(part) ?? "" };
  });
}

/** Reads each part once, however often a file lists it, and lets the page answer between two. */
async function takeApart<Facts>(
  parts: Iterable<string>,
  read: (part: string) => Facts,
): Promise<ReadonlyMap<string, Facts>> {
  const step = yieldEvery();
  const facts = new Map<string, Facts>();
  for (const part of new Set(parts)) {
    await step();
    facts.set(part, read(part));
  }
  return facts;
}

function isHidden(slide: string): boolean {
  for (const { close, name, attributes } of xmlTags(slide))
    if (!close && name === "sld") return /^(?:0|false)$/.test(xmlAttributes(attributes).get("show") ?? "");
  return false;
}

/** The text of a page of notes, without its picture of the slide, its number and its header. */
export function notesSlideText(xml: string): string {
  const kept: string[] = [];
  let paragraphs: string[] = [];
  let isBody = false;
  let text = "";
  let textStart = 0;
  for (const { close, name, attributes, start, end } of xmlTags(xml)) {
    const isEmpty = attributes.endsWith("/");
    switch (name) {
      case "sp":
        if (close && isBody) kept.push(...paragraphs);
        paragraphs = [];
        isBody = false;
        break;
      case "ph":
        if (!close && xmlAttributes(attributes).get("type") === "body") isBody = true;
        break;
      case "p":
        if (close || isEmpty) paragraphs.push(text);
        text = "";
        break;
      case "br":
        if (!close) text += "\n";
        break;
      case "t":
        if (close) text += decodeXmlEntities(xml.slice(textStart, start));
        else textStart = end;
        break;
      default:
    }
  }
  return kept.join("\n").trimEnd();
}

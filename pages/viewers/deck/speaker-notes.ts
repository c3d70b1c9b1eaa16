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
  const slides = xmlTags(main.get(presentation) ?? "")
    .filter(({ close, name }) => !close && name === "sldId")
    .map(({ attributes }) => parts.get(relationshipIdOf(attributes))?.target ?? "");
  if (slides.length === 0 || slides.length > pptxNotesLimits.slides) return undefined;

  const texts = await readZipTexts(
    archive,
    slides.flatMap((slide) => [slide, relsPathOf(slide)]),
  );
  if (!slides.every((slide) => texts.has(slide))) return undefined;
  const notesParts = slides.map((slide) => {
    const related = readRelationships(texts.get(relsPathOf(slide)) ?? "", slide);
    return [...related.values()].find(({ type }) => type.endsWith("/notesSlide"))?.target ?? "";
  });
  const notes = await readZipTexts(archive, notesParts);
  return slides.map((slide, index) => ({
    hidden: isHidden(texts.get(slide)!),
    notes: notesSlideText(notes.get(notesParts[index]!) ?? ""),
  }));
}

function isHidden(slide: string): boolean {
  const root = xmlTags(slide).find(({ close, name }) => !close && name === "sld");
  return /^(?:0|false)$/.test(xmlAttributes(root?.attributes ?? "").get("show") ?? "");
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

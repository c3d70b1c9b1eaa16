import type { PDFDocumentProxy } from "pdfjs-dist";
import { useEffect, useState } from "react";
import type { Aspect } from "~/pages/ui/media/aspect.ts";
import { pdfPageText } from "../pdf/page-text.ts";
import { SlideRenderQueue } from "./slide-render-queue.ts";

export interface SlideDeck {
  readonly document: PDFDocumentProxy;
  readonly count: number;
  /** The width of a slide for a height of 1. */
  readonly ratio: number;
  readonly aspect: Aspect;
  /** One for each slide, which may be empty; or none at all. */
  readonly titles: readonly string[];
  readonly pictures: SlideRenderQueue;
}

export async function readDeck(document: PDFDocumentProxy, closed: AbortSignal): Promise<SlideDeck> {
  const { width, height } = (await document.getPage(1)).getViewport({ scale: 1 });
  const outline = await document.getOutline().catch(() => []);
  const pictures = new SlideRenderQueue(document);
  closed.addEventListener("abort", () => pictures.stop());
  return {
    document,
    count: document.numPages,
    ratio: width / height,
    aspect: `${Math.round(width)}:${Math.round(height)}`,
    // A document without an outline answers with nothing, whatever its types say.
    titles: slideTitles(
      (outline ?? []).map(({ title }) => title),
      document.numPages,
    ),
    pictures,
  };
}

/** An outline names the slides only when it has an entry for each. */
export function slideTitles(outline: readonly string[], count: number): readonly string[] {
  if (outline.length !== count) return [];
  return outline.map((title) => title.trim()).map((title) => (/^Slide \d+$/.test(title) ? "" : title));
}

/** "Slide 3 of 12, hidden: Results" */
export function slideLabel(
  slide: number,
  {
    title = "",
    hidden = false,
    of,
  }: { readonly title?: string | undefined; readonly hidden?: boolean; readonly of?: number },
): string {
  return `Slide ${slide}${of ? ` of ${of}` : ""}${hidden ? ", hidden" : ""}${title && `: ${title}`}`;
}

/**
 * The first slide that people see when it is presented, from `from` on in one direction; nothing when all of them are
 * hidden.
 */
export function nextShownSlide(
  from: number,
  step: 1 | -1,
  count: number,
  isHidden: (slide: number) => boolean,
): number | undefined {
  for (let slide = from; slide >= 1 && slide <= count; slide += step) if (!isHidden(slide)) return slide;
  return undefined;
}

/** What a slide says, for those who can't see its picture; empty until it is read. */
export function useSlideText({ document }: SlideDeck, slide: number): string {
  const [read, setRead] = useState<{ readonly slide: number; readonly text: string }>();
  useEffect(() => {
    let isOver = false;
    pdfPageText(document, slide).then(
      ({ content }) => {
        const text = content.items.flatMap((item) => ("str" in item ? item.str : [])).join(" ");
        if (!isOver) setRead({ slide, text });
      },
      () => {},
    );
    return () => {
      isOver = true;
    };
  }, [document, slide]);
  return read?.slide === slide ? read.text : "";
}

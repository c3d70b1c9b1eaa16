import type { PDFDocumentProxy } from "pdfjs-dist";
import type { TextContent } from "pdfjs-dist/types/src/display/api";
import { drawingLimits } from "~/pages/base/drawing-limits.ts";
import { paragraphStarts } from "./paragraph-starts.ts";

interface PageText {
  readonly content: TextContent;
  /** Of the page, at scale 1. */
  readonly width: number;
  readonly text: string;
  /** Where in `text` each of the content's items begins. */
  readonly starts: readonly number[];
  /** Where in it each paragraph begins. */
  readonly paragraphs: readonly number[];
}

const texts = new WeakMap<PDFDocumentProxy, Map<number, Promise<PageText>>>();

/** The text of a page, read once for as long as the document is open. */
export function pdfPageText(document: PDFDocumentProxy, page: number): Promise<PageText> {
  let pages = texts.get(document);
  if (!pages) texts.set(document, (pages = new Map()));
  let text = pages.get(page);
  if (!text) pages.set(page, (text = readText(document, page)));
  return text;
}

async function readText(document: PDFDocumentProxy, number: number): Promise<PageText> {
  const page = await document.getPage(number);
  const content = await readContent(page.streamTextContent());
  const items = content.items.filter((item) => "str" in item);
  const starts: number[] = [];
  let text = "";
  for (const item of items) {
    starts.push(text.length);
    // Symbol fonts use characters of this private range, mostly for the dots of lists.
    text += item.str.replace(/[\uE000-\uF8FF]/g, "•") + (item.hasEOL ? "\n" : "");
  }
  const { width } = page.getViewport({ scale: 1 });
  return { content, width, text, starts, paragraphs: paragraphStarts(items, starts) };
}

async function readContent(stream: ReadableStream<TextContent>): Promise<TextContent> {
  const content: TextContent = { items: [], styles: {}, lang: null };
  const reader = stream.getReader();
  while (content.items.length < drawingLimits.pdf.textPieces) {
    const { value, done } = await reader.read();
    if (done) return content;
    content.items.push(...value.items);
    Object.assign(content.styles, value.styles);
    content.lang ??= value.lang;
  }
  void reader.cancel(new Error("The page has too much text."));
  return content;
}

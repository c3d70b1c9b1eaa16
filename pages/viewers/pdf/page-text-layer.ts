import type { PDFDocumentProxy } from "pdfjs-dist";
import type { TextContent } from "pdfjs-dist/types/src/display/api";
import { wait } from "~/pages/api/wait.ts";
import { registerTextMap, type TextMap } from "../find/text-map.ts";
import { nearMargin } from "./page-pictures.ts";
import { pdfPageText } from "./page-text.ts";
import { loadPdfLibrary } from "./pdf-library.ts";
import { followSelection } from "./selecting-layers.ts";

const piecesAtOnce = 200;

interface TextLayer {
  readonly close: () => void;
}

/**
 * Lays a page's text, invisible and selectable, over its picture while the page is near the view. `onText` hears of each
 * text that was laid, and of its end.
 */
export function keepTextLayer(
  element: HTMLElement,
  scroller: HTMLElement,
  document: PDFDocumentProxy,
  page: number,
  onText: (text: TextMap | undefined) => void,
): () => void {
  let layer: TextLayer | undefined;
  const watch = new IntersectionObserver(
    (entries) => {
      if (entries.at(-1)?.isIntersecting) layer ??= layText(element, document, page, onText);
      else {
        layer?.close();
        layer = undefined;
      }
    },
    { root: scroller, rootMargin: nearMargin },
  );
  watch.observe(element);
  return () => {
    watch.disconnect();
    layer?.close();
  };
}

function layText(
  element: HTMLElement,
  document: PDFDocumentProxy,
  page: number,
  onText: (text: TextMap | undefined) => void,
): TextLayer {
  const closing = new AbortController();
  const { signal } = closing;
  const lay = async () => {
    const [{ TextLayer }, { content, width, text, starts, paragraphs }, found] = await Promise.all([
      loadPdfLibrary(),
      pdfPageText(document, page),
      document.getPage(page),
    ]);
    if (signal.aborted) return;
    const viewport = found.getViewport({ scale: 1 });
    const fit = (): void =>
      element.style.setProperty("--total-scale-factor", String(element.parentElement!.clientWidth / width));
    // At once, too: marks are measured as soon as the text is there.
    fit();
    const sizes = new ResizeObserver(fit);
    sizes.observe(element.parentElement!);
    const layer = new TextLayer({ textContentSource: inParts(content), container: element, viewport });
    signal.addEventListener("abort", () => {
      sizes.disconnect();
      layer.cancel();
    });
    await layer.render();
    if (signal.aborted) return;
    const shown = layer.textDivs.flatMap(({ firstChild }, index) =>
      firstChild instanceof Text ? [{ node: firstChild, start: starts[index]! }] : [],
    );
    signal.addEventListener("abort", followSelection(element));
    const nodes = shown.map(({ node }) => node);
    const map = { text, nodes, starts: shown.map(({ start }) => start), paragraphs };
    registerTextMap(element, map);
    onText(map);
  };
  // A page whose text can't be read is still there to look at.
  lay().catch(() => {});
  return {
    close() {
      closing.abort();
      element.replaceChildren();
      registerTextMap(element, undefined);
      onText(undefined);
    },
  };
}

/** Between them, the page has its turns. */
function inParts(content: TextContent): ReadableStream<TextContent> {
  let laid = 0;
  return new ReadableStream({
    async pull(parts) {
      if (laid > 0) await wait(0);
      parts.enqueue({ ...content, items: content.items.slice(laid, laid + piecesAtOnce) });
      laid += piecesAtOnce;
      if (laid >= content.items.length) parts.close();
    },
  });
}

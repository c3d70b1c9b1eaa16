import type { PDFDocumentProxy } from "pdfjs-dist";
import { type ReactNode, useEffect, useRef, useState } from "react";
import type { TextMap } from "../find/text-map.ts";
import { keepTextLayer } from "./page-text-layer.ts";
import "./pdf-page.css";

/** A document on screen. */
export interface PdfShown {
  readonly document: PDFDocumentProxy;
  readonly scroller: HTMLElement;
  /** How many pages are laid out; the document may have more. */
  readonly pages: number;
}

interface PdfPageProps {
  /** The first one is 1. */
  readonly page: number;
  readonly document: PDFDocumentProxy;
  /** Hears from the first page that the document is on screen, and that it is no more. */
  readonly onShown?: (shown: PdfShown | undefined) => void;
  /** Lies over the text, once it is there. */
  readonly children?: (text: TextMap) => ReactNode;
}

/** The selectable text of a page, laid over its picture. */
export function PdfPage({ page, document, onShown, children }: PdfPageProps) {
  const layer = useRef<HTMLDivElement>(null);
  const [text, setText] = useState<TextMap>();
  useEffect(() => {
    const scroller = layer.current?.closest<HTMLElement>("[role=document]");
    if (page !== 1 || !scroller || !onShown) return undefined;
    onShown({ document, scroller, pages: scroller.querySelectorAll("canvas[data-page]").length });
    return () => onShown(undefined);
  }, [page, document, onShown]);
  useEffect(() => {
    const scroller = layer.current?.closest<HTMLElement>("[role=document]");
    return scroller && layer.current
      ? keepTextLayer(layer.current, scroller, document, page, setText)
      : undefined;
  }, [page, document]);
  return (
    <>
      <div ref={layer} data-page={page} data-passage-text="" className="pdf-text" />
      {text && children?.(text)}
    </>
  );
}

import type { PDFDocumentProxy } from "pdfjs-dist";
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { groupBy } from "~/pages/base/group-by.ts";
import type { FindCount } from "../find/find-count.ts";
import { findTextMatches } from "../find/find-text-matches.ts";
import { type FoldedText, foldText } from "../find/normalised-text.ts";
import type { PassageMark } from "../find/passage-marks.tsx";
import { pdfPageText } from "./page-text.ts";
import type { PdfShown } from "./pdf-page.tsx";
import { scrollToPdfPage } from "./scroll-to-page.ts";

export interface PdfFind {
  readonly open: boolean;
  readonly query: string;
  readonly found: FindCount;
  readonly canStep: boolean;
  /** By page; the first one is 1. */
  readonly marks: ReadonlyMap<number, readonly PassageMark[]>;
  readonly setOpen: (open: boolean) => void;
  readonly setQuery: (query: string) => void;
  readonly step: (step: 1 | -1) => void;
  /** The current match is drawn there. */
  readonly showMark: (element: HTMLElement) => void;
}

/** Finds words in the pages that are laid out, and brings the current match into view. */
export function usePdfFind(shown: PdfShown | undefined): PdfFind {
  const [open, setOpen] = useState(false);
  const [{ query, at }, setPlace] = useState({ query: "", at: 0 });
  const texts = usePdfTexts(open ? shown : undefined);
  const matches = useMemo(() => (texts ? findTextMatches(texts, query) : []), [texts, query]);
  const current = open ? matches[at] : undefined;

  const marks = useMemo(() => {
    const shownMatches = current ? matches : [];
    return groupBy(
      shownMatches.map((match) => ({ ...match, active: match === current })),
      ({ index }) => index + 1,
    );
  }, [matches, current]);

  // First the page is scrolled to. The text with the mark may be laid over it only once it is in view.
  const centred = useRef(current);
  useEffect(() => {
    if (shown && current) scrollToPdfPage(shown, current.index + 1);
  }, [shown, current]);
  const showMark = useCallback(
    (element: HTMLElement) => {
      if (!shown || !current || centred.current === current) return;
      centred.current = current;
      centre(shown.scroller, element);
    },
    [shown, current],
  );

  const isBlank = query.trim() === "";
  return {
    open,
    query,
    found: !shown || isBlank ? undefined : texts ? countOf(shown, matches.length, at) : "reading",
    canStep: matches.length > 1,
    marks,
    setOpen,
    setQuery: (next) => setPlace({ query: next, at: 0 }),
    step: (step) => setPlace({ query, at: (at + step + matches.length) % matches.length }),
    showMark,
  };
}

function countOf({ document, pages }: PdfShown, total: number, at: number): FindCount {
  return { at, total, more: pages < document.numPages, searched: `${pages} pages` };
}

/** The texts of all pages that are laid out, once they are read. */
export function usePdfTexts(shown: PdfShown | undefined): readonly FoldedText[] | undefined {
  const [read, setRead] = useState<{
    readonly of: PDFDocumentProxy;
    readonly texts: readonly FoldedText[];
  }>();
  const isRead = read !== undefined && read.of === shown?.document;
  useEffect(() => {
    if (!shown || isRead) return undefined;
    let isOver = false;
    const { document, pages } = shown;
    // On a page that can't be read there is nothing to find.
    const textOf = (page: number) =>
      pdfPageText(document, page).then(
        ({ text }) => text,
        () => "",
      );
    void Promise.all(Array.from({ length: pages }, (_, index) => textOf(index + 1))).then((texts) => {
      if (!isOver) setRead({ of: document, texts: texts.map(foldText) });
    });
    return () => {
      isOver = true;
    };
  }, [shown, isRead]);
  return isRead ? read.texts : undefined;
}

function centre(scroller: HTMLElement, element: HTMLElement): void {
  const view = scroller.getBoundingClientRect();
  const box = element.getBoundingClientRect();
  scroller.scrollBy({
    left: Math.min(0, box.left - view.left) + Math.max(0, box.right - view.right),
    top: box.top + box.height / 2 - view.top - view.height / 2,
  });
}

import type { PDFDocumentProxy } from "pdfjs-dist";
import { useEffect, useState } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { drawingLimits } from "~/pages/base/drawing-limits.ts";
import type { PdfShown } from "./pdf-page.tsx";

export interface PdfOutlineEntry {
  readonly title: string;
  /** 0 for the upper ones. */
  readonly level: number;
  /** Missing when it leads nowhere, or beyond the pages that are laid out. */
  readonly page?: number;
  /** How far down the page it leads: 0 to 1. */
  readonly down: number;
}

type OutlineItems = Awaited<ReturnType<PDFDocumentProxy["getOutline"]>>;

/** The outline of a document as one list; empty until it is read, and when it can't be. */
export function usePdfOutline(shown: PdfShown | undefined): readonly PdfOutlineEntry[] {
  const [outline, setOutline] = useState<{
    readonly of: PdfShown;
    readonly entries: readonly PdfOutlineEntry[];
  }>();
  useEffect(() => {
    if (!shown) return undefined;
    let isOver = false;
    loadPdfOutline(shown).then(
      (entries) => isOver || setOutline({ of: shown, entries }),
      () => {},
    );
    return () => {
      isOver = true;
    };
  }, [shown]);
  return outline && outline.of === shown ? outline.entries : [];
}

async function loadPdfOutline({
  document,
  pages,
}: Pick<PdfShown, "document" | "pages">): Promise<readonly PdfOutlineEntry[]> {
  const headings: Heading[] = [];
  // A document without an outline answers with nothing, whatever its types say.
  for (const heading of headingsOf((await document.getOutline()) ?? [], 0)) {
    if (headings.length === drawingLimits.pdf.headings) break;
    headings.push(heading);
  }
  return Promise.all(
    headings.map(async ({ title, level, dest }) => ({
      title,
      level,
      ...(await placeOf(document, pages, dest)),
    })),
  );
}

interface Heading extends Pick<OutlineItems[number], "title" | "dest"> {
  readonly level: number;
}

function* headingsOf(items: OutlineItems, level: number): Generator<Heading> {
  for (const { title, dest, items: inner } of items) {
    yield { title, dest, level };
    yield* headingsOf(inner, level + 1);
  }
}

async function placeOf(
  document: PDFDocumentProxy,
  pages: number,
  destination: OutlineItems[number]["dest"],
): Promise<Pick<PdfOutlineEntry, "page" | "down">> {
  const nowhere = { down: 0 };
  try {
    const target: unknown =
      typeof destination === "string" ? await document.getDestination(destination) : destination;
    if (!Array.isArray(target)) return nowhere;
    const [reference, kind, ...numbers] = target as readonly unknown[];
    if (typeof reference !== "object" || reference === null) return nowhere;
    const index = await document.getPageIndex(reference as Parameters<typeof document.getPageIndex>[0]);
    if (index >= pages) return nowhere;
    const top = topOf((kind as { readonly name?: string } | undefined)?.name, numbers);
    if (typeof top !== "number") return { page: index + 1, down: 0 };
    const { height } = (await document.getPage(index + 1)).getViewport({ scale: 1 });
    return { page: index + 1, down: clamp(1 - top / height, 0, 1) };
  } catch {
    return nowhere;
  }
}

/** How high above the foot of the page a destination lies, if its kind tells. */
function topOf(kind: string | undefined, numbers: readonly unknown[]): unknown {
  return kind === "XYZ" ? numbers[1] : kind === "FitH" ? numbers[0] : undefined;
}

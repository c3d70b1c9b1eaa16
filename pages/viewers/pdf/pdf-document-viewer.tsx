import type { PDFDocumentProxy } from "pdfjs-dist";
import { type KeyboardEvent, type RefObject, useRef, useState } from "react";
import { FindBar } from "../find/find-bar.tsx";
import { PassageMarks } from "../find/passage-marks.tsx";
import { SideFold } from "../find/side-fold.tsx";
import { stopShortcutKey } from "../stop-shortcut-key.ts";
import { useKeyArea } from "../use-key-area.ts";
import { PdfOutlineMenu } from "./outline-menu.tsx";
import { PdfPageIndicator } from "./page-indicator.tsx";
import { PagedDocumentViewer } from "./paged-document-viewer.tsx";
import { usePdfOutline } from "./pdf-outline.ts";
import { PdfPage, type PdfShown } from "./pdf-page.tsx";
import { type PdfFind, usePdfFind } from "./use-pdf-find.ts";
import type { PdfAddress } from "./use-pdf.ts";

interface PdfDocumentViewerProps extends PdfAddress {
  /** There is no address to be had. */
  readonly failed?: boolean;
  readonly name: string;
  readonly size: bigint;
}

/** A document whose text can be selected, searched and jumped through. */
export function PdfDocumentViewer({ name, size, ...address }: PdfDocumentViewerProps) {
  const root = useRef<HTMLDivElement>(null);
  const [shown, setShown] = useState<PdfShown>();
  const find = usePdfFind(shown);
  const { marks, showMark } = find;

  const renderSheet = (page: number, document: PDFDocumentProxy) => {
    const found = marks.get(page);
    return (
      <PdfPage page={page} document={document} onShown={setShown}>
        {(text) => found && <PassageMarks text={text} marks={found} onActive={showMark} />}
      </PdfPage>
    );
  };
  // While the find bar is open, keys such as Escape act on it alone, not on the dialog around.
  const onKeyDown = (event: KeyboardEvent) => {
    if (find.open && event.key.length > 1) stopShortcutKey(event);
  };
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- it only hears the keys of what it holds
    <div
      ref={root}
      role="group"
      aria-label={name}
      onKeyDown={onKeyDown}
      className="relative h-full [&_[role=document]]:pb-16"
    >
      <PagedDocumentViewer {...address} name={name} size={size} renderSheet={renderSheet} />
      {shown && <PdfPlaceBar viewer={root} shown={shown} find={find} />}
    </div>
  );
}

interface PdfPlaceBarProps {
  readonly viewer: RefObject<HTMLDivElement | null>;
  readonly shown: PdfShown;
  readonly find: PdfFind;
}

/** Floats over the foot of the document: where one is, and ways to elsewhere. */
function PdfPlaceBar({ viewer, shown, find }: PdfPlaceBarProps) {
  const keys = useKeyArea(viewer);
  const outline = usePdfOutline(shown);
  const { open, query, found, canStep, setOpen, setQuery, step } = find;
  return (
    <div className="pointer-events-none absolute inset-x-4 bottom-4 flex justify-center">
      <div className="pointer-events-auto flex h-10 max-w-full items-center rounded-full bg-raised px-1 shadow-ui-raised">
        {outline.length > 0 && (
          <SideFold shown={!open}>
            <PdfOutlineMenu shown={shown} outline={outline} />
          </SideFold>
        )}
        <FindBar
          keys={keys}
          open={open}
          label="Find in document"
          query={query}
          found={found}
          canStep={canStep}
          side="top"
          round
          openShortcut="document.find"
          closeShortcut="document.closeFind"
          onOpen={() => setOpen(true)}
          onClose={() => setOpen(false)}
          onQuery={setQuery}
          onStep={step}
        />
        <SideFold shown={!open}>
          <PdfPageIndicator shown={shown} />
        </SideFold>
      </div>
    </div>
  );
}

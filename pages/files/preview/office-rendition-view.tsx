import type { ReactNode } from "react";
import { RenditionProblem } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { officeDocKind } from "~/pages/repositories/document-kinds.ts";
import type { Thumbnail } from "~/pages/repositories/thumbnails.ts";
import { CannotShowNotice } from "~/pages/viewers/cannot-show-notice.tsx";
import { SlideDeckViewer } from "~/pages/viewers/deck/slide-deck-viewer.tsx";
import type { DeckSource } from "~/pages/viewers/deck/use-speaker-notes.ts";
import { Opening } from "~/pages/viewers/opening.tsx";
import { PdfDocumentViewer } from "~/pages/viewers/pdf/pdf-document-viewer.tsx";
import { SpreadsheetViewer } from "~/pages/viewers/sheet/spreadsheet-viewer.tsx";

interface OfficeRenditionViewProps {
  readonly kind: NonNullable<ReturnType<typeof officeDocKind>>;
  readonly name: string;
  /** What the service knows of the document; nothing while it is asked for. */
  readonly thumbnail: Thumbnail | undefined;
  /** The file itself, when more can be read out of it. */
  readonly original: DeckSource | undefined;
  /** Stands in place of a document that the service makes nothing of. */
  readonly none: ReactNode;
}

const problemTexts: Readonly<Partial<Record<RenditionProblem, string>>> = {
  [RenditionProblem.LOCKED]: "This file needs a password.",
  [RenditionProblem.TOO_LARGE]: "This file is too large to preview.",
  [RenditionProblem.UNREADABLE]: "This file can't be shown here.",
};

/** An office document, as the service has prepared it for pages. */
export function OfficeRenditionView({ kind, name, thumbnail, original, none }: OfficeRenditionViewProps) {
  if (!thumbnail || thumbnail.pending) return <Opening name={name} preparing={thumbnail?.pending} />;
  const { renditionUrl: url, renditionBytes: size, problem } = thumbnail;
  if (!url) {
    const text = problemTexts[problem];
    return text ? <CannotShowNotice>{text}</CannotShowNotice> : none;
  }
  switch (kind) {
    case "deck":
      return <SlideDeckViewer url={url} name={name} size={size} original={original} />;
    case "document":
      return <PdfDocumentViewer url={url} name={name} size={size} />;
    case "sheet":
      return <SpreadsheetViewer url={url} name={name} />;
    default:
      return kind satisfies never;
  }
}

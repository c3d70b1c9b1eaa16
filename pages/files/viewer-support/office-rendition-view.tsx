import type { ReactNode } from "react";
import { RenditionProblem } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { PdfDocumentViewer } from "~/pages/viewers/pdf/pdf-document-viewer.tsx";
import { SpreadsheetViewer } from "~/pages/viewers/sheet/spreadsheet-viewer.tsx";
import type { officeDocKind } from "../client/document-kinds.ts";
import type { Thumbnail } from "../client/thumbnails.ts";
import { CannotShowNotice } from "./cannot-show-notice.tsx";
import { Opening } from "./opening.tsx";

interface OfficeRenditionViewProps {
  readonly kind: NonNullable<ReturnType<typeof officeDocKind>>;
  readonly name: string;
  /** What the service knows of the document; nothing while it is asked for. */
  readonly thumbnail: Thumbnail | undefined;
  /** Stands in place of a document that the service makes nothing of. */
  readonly none: ReactNode;
}

const problemTexts: Readonly<Partial<Record<RenditionProblem, string>>> = {
  [RenditionProblem.LOCKED]: "This file needs a password.",
  [RenditionProblem.TOO_LARGE]: "This file is too large to preview.",
  [RenditionProblem.UNREADABLE]: "This file can't be shown here.",
};

/** An office document, as the service has prepared it for pages. */
export function OfficeRenditionView({ kind, name, thumbnail, none }: OfficeRenditionViewProps) {
  if (!thumbnail || thumbnail.pending) return <Opening name={name} preparing={thumbnail?.pending} />;
  const { renditionUrl: url, renditionBytes: size, problem } = thumbnail;
  if (!url) {
    const text = problemTexts[problem];
    return text ? <CannotShowNotice>{text}</CannotShowNotice> : none;
  }
  return kind === "sheet" ? (
    <SpreadsheetViewer url={url} name={name} />
  ) : (
    <PdfDocumentViewer url={url} name={name} size={size} />
  );
}

/*
 * Loads the grid of a workbook and decides what stands in its place until there is something to
 * draw. Failure is asked about first, so that missing data after it can only mean that the reading
 * goes on.
 */
import { useQuery } from "@tanstack/react-query";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { failureOf } from "~/pages/api/repeat.ts";
import { CannotShowNotice } from "../cannot-show-notice.tsx";
import { Opening } from "../opening.tsx";
import { renditionQuery } from "./grid-rendition.ts";
import { SheetGrid, type SheetGridProps } from "./sheet-grid.tsx";

interface SpreadsheetViewerProps extends SheetGridProps {
  /** Where the service keeps the workbook as a grid. */
  readonly url: string;
}

export function SpreadsheetViewer({ url, ...grid }: SpreadsheetViewerProps) {
  const reading = useQuery(renditionQuery(url, grid.name));
  const rendition = reading.data;
  if (failureOf(reading)) return <CannotShowNotice />;
  if (!rendition) return <Opening name={grid.name} />;
  if (rendition.sheets.length === 0) return <CannotShowNotice>{grid.name} has no cells.</CannotShowNotice>;
  // Another workbook gets another key and so a fresh grid, which keeps the state of the last one
  // from carrying over.
  return <SheetGrid key={queryKeys.rendition(url).join()} {...grid} rendition={rendition} />;
}

/*
 * Builds the bar below the grid from the workbook's sheets, the current geometry and the
 * selection. The selected texts pass through selectionStatistics and listStatistics to the menu,
 * while choosing a sheet or showing hidden rows is only reported to the parent. Notices about what
 * was left out stand below the tools, and with neither tools nor notices nothing is drawn.
 */
import { useDeferredValue, useMemo } from "react";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { HideIcon, ShowIcon } from "~/pages/ui/icons.tsx";
import { cellCount, type Rectangle } from "./cells.ts";
import type { GridGeometry } from "./grid-geometry.ts";
import { visibleIndexes } from "./offsets.ts";
import { listStatistics, selectionStatistics } from "./selection-statistics.ts";
import { SheetTabs } from "./sheet-tabs.tsx";
import type { ShownSheet } from "./shown-sheet.ts";
import { StatisticsMenu } from "./statistics-menu.tsx";

interface SheetFooterProps {
  readonly sheets: readonly ShownSheet[];
  /**
   * Must point at an entry of sheets, since the sheet found there is read without a check.
   */
  readonly index: number;
  /** A file of plain text has one sheet, and no tabs. */
  readonly hasTabs: boolean;
  /** How many notes each sheet has; nothing when none are taken. */
  readonly noteCounts: readonly number[] | undefined;
  /** The file has more sheets than these. */
  readonly isCut: boolean;
  readonly geometry: GridGeometry;
  readonly rect: Rectangle;
  readonly showsHidden: boolean;
  readonly onShowHidden: (showsHidden: boolean) => void;
  readonly onSheet: (index: number) => void;
}

/** The sheets to choose from, what the selection adds up to, and what of the file isn't shown. */
export function SheetFooter(props: SheetFooterProps) {
  const { sheets, index, hasTabs, noteCounts, isCut, geometry, rect, showsHidden } = props;
  const sheet = sheets[index]!;
  const statistics = useStatistics(sheet, geometry, rect);
  // Asked of the sheet and not of showsHidden, so the button remains after hidden rows are shown
  // and can hide them again.
  const hasHidden = sheet.hiddenRows.size > 0 || sheet.hiddenColumns.size > 0;
  // Conditions that don't hold leave empty or false entries, which the filter drops before the
  // sentences are joined. The one about notes needs both a limit and notes being taken.
  const notices = [
    sheet.limitNotice && `${sheet.limitNotice}.`,
    sheet.limitNotice && noteCounts && "A note can point at what is shown; the agent reads the whole file.",
    isCut && `Showing the first ${sheets.length} sheets; the file has more.`,
  ].filter(Boolean);
  // Without this the row of tools would stand there empty, for example under a plain text file
  // with a single cell selected.
  const hasTools = hasTabs || hasHidden || statistics.length > 0;
  if (!hasTools && notices.length === 0) return null;
  return (
    <div className="shrink-0 border-t border-line-subtle">
      {hasTools && (
        <div className="flex min-h-10 items-center gap-2 px-2 py-1">
          {hasTabs && (
            <SheetTabs
              sheets={sheets.map(({ name, hidden }, at) => ({ name, hidden, notes: noteCounts?.[at] ?? 0 }))}
              current={index}
              onChoose={props.onSheet}
            />
          )}
          <div className="ms-auto flex shrink-0 items-center gap-1">
            {hasHidden && (
              <IconButton
                size="xs"
                side="top"
                label={showsHidden ? "Leave hidden rows and columns hidden" : "Show hidden rows and columns"}
                onClick={() => props.onShowHidden(!showsHidden)}
              >
                {showsHidden ? <HideIcon /> : <ShowIcon />}
              </IconButton>
            )}
            <StatisticsMenu statistics={statistics} />
          </div>
        </div>
      )}
      {notices.length > 0 && <output className="block px-3 pb-2 text-meta">{notices.join(" ")}</output>}
    </div>
  );
}

/** Reckoned after a selection has been drawn, so that dragging one stays smooth. */
function useStatistics(sheet: ShownSheet, { rowOffsets, columnOffsets }: GridGeometry, rect: Rectangle) {
  // Taken apart into numbers because the memo compares its dependencies by identity: a new
  // rectangle with the same edges then causes no new count.
  const { top, left, bottom, right } = useDeferredValue(rect);
  return useMemo(() => {
    // One cell needs no summary, so its text isn't even looked up.
    if (cellCount({ top, left, bottom, right }) < 2) return [];
    // The texts may stop before the sheet does. With 100 rows of them, a selection down to row
    // 5000 is read only to index 99, and one that begins below them gives no rows at all.
    const rows = visibleIndexes(rowOffsets, [top, Math.min(bottom, sheet.cells.length - 1)]);
    const columns = visibleIndexes(columnOffsets, [left, right]);
    // Rows and columns without a size are left out, so hidden cells don't count. A row that ends
    // early gives empty texts, which the statistics pass over.
    const texts = rows.flatMap((row) => columns.map((column) => sheet.cells[row]?.[column] ?? ""));
    return listStatistics(selectionStatistics(texts));
  }, [sheet, rowOffsets, columnOffsets, top, left, bottom, right]);
}

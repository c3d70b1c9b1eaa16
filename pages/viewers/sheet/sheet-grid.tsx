/*
 * Puts a workbook together for viewing: the range box, the active cell's text and the find bar on
 * top, the cells of one sheet in the middle, the footer with its tabs below. The open sheet, the
 * selection, the search, column widths and frozen cells are state kept at this level; the geometry
 * and the selected rectangle are derived from it and handed to both the surface and the footer.
 * Changes come back through callbacks. While a sheet is empty, no surface is drawn and the grid
 * element is null.
 */
import {
  type KeyboardEvent,
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useMemo,
  useRef,
  useState,
} from "react";
import { drawingLimits } from "~/pages/base/drawing-limits.ts";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { drawnText } from "~/pages/ui/drawn-text.ts";
import { takeFreeFocus } from "~/pages/ui/focus/take-free-focus.ts";
import { useKeyArea } from "~/pages/viewers/use-key-area.ts";
import { stopShortcutKey } from "../stop-shortcut-key.ts";
import { cellName, rangeLabel } from "./cell-names.ts";
import { type Cell, containsCell, firstCell, type Rectangle, selectionRect } from "./cells.ts";
import { type GridRendition, isCsvOrTsvName } from "./grid-rendition.ts";
import { RangeBox } from "./range-box.tsx";
import { SheetFind } from "./sheet-find.tsx";
import { SheetFooter } from "./sheet-footer.tsx";
import type { SheetNote } from "./sheet-pane.tsx";
import { SheetSurface } from "./sheet-surface.tsx";
import { shownSheet } from "./shown-sheet.ts";
import { useSheetFind } from "./use-sheet-find.ts";
import { useSheetGeometry } from "./use-sheet-geometry.ts";
import { useWorkbookPlace } from "./use-workbook-place.ts";

export interface SheetGridHandle {
  /** Goes to a part of a sheet; one that isn't there changes nothing. */
  readonly show: (sheet: string, rect: Rectangle) => void;
}

export interface SheetGridProps {
  /** The file's name. */
  readonly name: string;
  /**
   * A note belongs to the sheet whose name equals its own sheet, and is drawn while that one is
   * open.
   */
  readonly notes?: readonly (SheetNote & { readonly sheet: string })[] | undefined;
  /** Hears which cells a person picks. With it, the grid is for picking. */
  readonly onPick?: ((sheet: string, rect: Rectangle) => void) | undefined;
  /**
   * Hears null before the grid is there, then its element, and null again when an empty sheet is
   * opened. Pass a function that stays the same between renders: a new one runs the effect again,
   * with its call for focus.
   */
  readonly onGrid?: ((grid: HTMLElement | null) => void) | undefined;
  /** Stands under the grid. */
  readonly hint?: ReactNode;
  readonly ref?: Ref<SheetGridHandle> | undefined;
}

/**
 * Names the first cell that scrolls, not the last that stays: one row above it is frozen and no
 * column.
 */
const firstRow: Cell = { row: 1, column: 0 };

/** A workbook, sheet by sheet: to scroll, select, copy and search. */
export function SheetGrid(props: SheetGridProps & { readonly rendition: GridRendition }) {
  const { rendition, name, notes, onPick, onGrid, hint, ref } = props;
  const sheets = useMemo(() => rendition.sheets.map(shownSheet), [rendition]);
  const root = useRef<HTMLDivElement>(null);
  // State and not a ref, because the surface and the effect below have to run again once the
  // element is there.
  const [grid, setGrid] = useState<HTMLElement | null>(null);
  useEffect(() => {
    takeFreeFocus(grid);
    onGrid?.(grid);
  }, [grid, onGrid]);
  const keys = useKeyArea(root);
  const place = useWorkbookPlace(sheets);
  const find = useSheetFind(sheets, place.goToCell);
  // Pixels by column, by the sheet's index, so widths outlast a change of sheets. Both levels of
  // maps are copied on a change; altered in place, they would cause no new render.
  const [widths, setWidths] = useState<ReadonlyMap<number, ReadonlyMap<number, number>>>(new Map());
  const [frozen, setFrozen] = useState<ReadonlyMap<number, Cell>>(new Map());
  const { index, selection, showsHidden } = place;
  // The lines below read from it right away, so a rendition needs at least one sheet.
  const sheet = sheets[index]!;
  const label = sheet.name || name;
  const isEmpty = sheet.rows === 0 || sheet.columns === 0;
  const isPlainText = isCsvOrTsvName(name);
  // A freeze that a person chose wins. Without one, a CSV or TSV table keeps its first row, unless
  // it is empty. The pattern narrows the rows only while the search is set to matching rows.
  const geometry = useSheetGeometry(sheet, {
    frozen: frozen.get(index) ?? (isPlainText && !isEmpty ? firstRow : firstCell),
    widths: widths.get(index),
    showsHidden,
    onlyWith: find.onlyMatches ? find.pattern : undefined,
  });
  const { anchor, focus } = selection;
  const rect = useMemo(() => selectionRect(anchor, focus, sheet, sheet.merges), [anchor, focus, sheet]);
  // In a merged range the text is kept in the top left cell. With B2:C3 merged and the anchor on
  // C3, the active cell is therefore B2.
  const merge = sheet.merges.find((one) => containsCell(one, anchor));
  const active = merge ? { row: merge.top, column: merge.left } : anchor;
  // A formula comes before its value: A2 with the formula =1+1 shows that here, while the grid
  // shows the text. A cell without either gives an empty line.
  const activeText = sheet.formulas.get(cellName(active)) ?? sheet.cells[active.row]?.[active.column] ?? "";

  const selectAll = () => {
    // No cell to reveal is given, so selecting everything doesn't scroll to the last cell.
    if (!isEmpty)
      place.select({ anchor: firstCell, focus: { row: sheet.rows - 1, column: sheet.columns - 1 } });
  };
  useShortcuts("sheet", keys, { "sheet.all": selectAll });
  // Without a list of dependencies the handle is renewed after each render, so show works with the
  // current sheets.
  useImperativeHandle(ref, () => ({
    show: (wanted, part) => {
      // Comes first, since the wanted part may lie in rows that the search leaves out.
      find.setOnlyMatches(false);
      place.show(
        sheets.findIndex((other) => other.name === wanted),
        part,
      );
    },
  }));
  // Escape closes the find bar before a dialog around hears of it.
  const onKeyDown = (event: KeyboardEvent) => {
    // Named keys such as Escape or Enter have more than one character; a single letter is let
    // through.
    if (find.isOpen && event.key.length > 1) stopShortcutKey(event);
  };
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- it only passes keys on
    <div ref={root} onKeyDown={onKeyDown} className="flex h-full min-h-0 flex-col bg-canvas text-fg">
      <div className="@container shrink-0 border-b border-line-subtle">
        <div className="grid grid-cols-[auto_minmax(0,1fr)_auto] items-start gap-2 p-2 @max-3xl:grid-cols-[auto_minmax(0,1fr)]">
          {/* In a thin panel, the search needs its room. */}
          <div className={cn(find.isOpen && "@max-md:hidden")}>
            <RangeBox
              label={isEmpty ? "" : rangeLabel(rect)}
              disabled={isEmpty}
              onGo={(text) => {
                // The focus moves to the grid only if the place exists. After a refused text it
                // stays in the box, where the text can be corrected.
                const isThere = place.showText(text);
                if (isThere) grid?.focus({ preventScroll: true });
                return isThere;
              }}
            />
          </div>
          {/* Where there isn't room for the search beside it, it has a line of its own all the time. */}
          <p className="max-h-16 min-h-8 @max-3xl:col-span-full @max-3xl:row-start-2 min-w-0 overflow-y-auto py-1.5 text-sm wrap-anywhere whitespace-pre-wrap">
            {drawnText(activeText.slice(0, drawingLimits.sheet.activeCell))}
          </p>
          <div className={cn("flex min-w-0 justify-end", find.isOpen && "@max-md:col-span-full")}>
            <SheetFind
              keys={keys}
              find={find}
              onClose={() => {
                // Closing would leave the focus on something that is going away, so the grid takes
                // it; an empty sheet has none to take it.
                find.close();
                grid?.focus({ preventScroll: true });
              }}
            />
          </div>
        </div>
      </div>
      {isEmpty ? (
        <p className="grid min-h-0 flex-1 place-items-center text-sm text-fg-secondary">{label} is empty.</p>
      ) : (
        <SheetSurface
          ref={setGrid}
          grid={grid}
          label={label}
          sheet={sheet}
          geometry={geometry}
          selection={selection}
          rect={rect}
          active={active}
          pattern={find.pattern}
          notes={notes?.filter((note) => note.sheet === sheet.name)}
          onSelect={place.select}
          onSelectAll={selectAll}
          onResize={(column, width) =>
            setWidths((all) => new Map(all).set(index, new Map(all.get(index)).set(column, width)))
          }
          onFreeze={(cell) => setFrozen((all) => new Map(all).set(index, cell))}
          onPick={onPick && ((picked) => onPick(sheet.name, picked))}
        />
      )}
      <SheetFooter
        sheets={sheets}
        index={index}
        hasTabs={!isPlainText}
        noteCounts={notes && sheets.map((one) => notes.filter((note) => note.sheet === one.name).length)}
        isCut={rendition.cut === true}
        geometry={geometry}
        rect={rect}
        showsHidden={showsHidden}
        onShowHidden={place.setShowsHidden}
        onSheet={place.openSheet}
      />
      {hint}
    </div>
  );
}

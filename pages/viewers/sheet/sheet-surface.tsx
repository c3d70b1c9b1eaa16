/*
 * Lets pointer, keyboard, clipboard and context menu work on the cells of one sheet. It holds no
 * selection of its own: input is turned into a new one, handed up through onSelect, and comes back
 * in the props of the next render. A selection that names a cell to reveal is scrolled to after
 * that render. With onPick, letting go of the pointer or pressing Enter also reports the selected
 * rectangle.
 */
import {
  type KeyboardEvent,
  type MouseEvent,
  type Ref,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
} from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { countOf } from "~/pages/ui/format.ts";
import { ContextMenu, ContextMenuTrigger } from "~/pages/ui/menu.tsx";
import { openContextMenuFromKey } from "~/pages/ui/open-context-menu.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { type Cell, containsCell, type Rectangle, selectionRect } from "./cells.ts";
import { copyCells } from "./copy-cells.ts";
import { FreezeMenu } from "./freeze-menu.tsx";
import { cellAtPoint, type GridGeometry, revealCell } from "./grid-geometry.ts";
import { cellAfterKey } from "./grid-keys.ts";
import { followGridPointer } from "./grid-pointer.ts";
import { visibleIndexes } from "./offsets.ts";
import { SheetCanvas } from "./sheet-canvas.tsx";
import { sheetTextClass } from "./sheet-measures.ts";
import type { SheetNote } from "./sheet-pane.tsx";
import type { ShownSheet } from "./shown-sheet.ts";
import type { SheetSelection } from "./use-workbook-place.ts";

interface SheetSurfaceProps {
  readonly label: string;
  readonly sheet: ShownSheet;
  readonly geometry: GridGeometry;
  readonly selection: SheetSelection;
  /** The selected cells with all merged ranges among them. */
  readonly rect: Rectangle;
  readonly active: Cell;
  readonly pattern: RegExp | undefined;
  readonly notes: readonly SheetNote[] | undefined;
  readonly onSelect: (selection: SheetSelection) => void;
  readonly onSelectAll: () => void;
  readonly onResize: (column: number, width: number) => void;
  readonly onFreeze: (frozen: Cell) => void;
  readonly onPick: ((rect: Rectangle) => void) | undefined;
  /** The element that `ref` has been given. */
  readonly grid: HTMLElement | null;
  readonly ref: Ref<HTMLDivElement>;
}

/** The cells of one sheet, and what the pointer, the keys and the clipboard do with them. */
export function SheetSurface(props: SheetSurfaceProps) {
  const { label, sheet, geometry, selection, rect, active, pattern, notes, grid, ref } = props;
  const { onSelect, onSelectAll, onResize, onFreeze, onPick } = props;
  // Shared by the grid and its active cell: the focus stays on the grid, and screen readers learn
  // through this id which cell is meant.
  const activeId = useId();

  // As an effect event it reads the current geometry without being run by its changes. Otherwise,
  // resizing a column would scroll back to the selected cell.
  const reveal = useEffectEvent((cell: Cell) => {
    if (grid) revealCell(geometry, grid, cell);
  });
  // Runs before the browser paints, so the new selection isn't seen at the old scroll position
  // first. It depends on the object, so selecting the same cell anew reveals it again.
  useLayoutEffect(() => {
    if (selection.reveal) reveal(selection.reveal);
  }, [selection]);

  const copy = useEffectEvent((event: ClipboardEvent) => {
    // The listener hears every copy on the page. Unless the focus is in the grid, the browser goes
    // on as usual.
    if (!event.clipboardData || !grid?.contains(document.activeElement)) return;
    // Hidden rows and columns are dropped here: for D4 to F9 with E and rows 6 to 8 hidden, rows
    // 4, 5 and 9 and columns D and F remain.
    const rows = visibleIndexes(geometry.rowOffsets, [rect.top, rect.bottom]);
    const columns = visibleIndexes(geometry.columnOffsets, [rect.left, rect.right]);
    const texts = rows.map((row) => columns.map((column) => sheet.cells[row]?.[column] ?? ""));
    copyCells(event.clipboardData, texts);
    // Without this, the browser would copy its own text selection instead of the data just set.
    event.preventDefault();
    toast(`Copied ${countOf(rows.length * columns.length, "cell")}`);
  });
  useEffect(() => {
    // On the document: while no text is selected, browsers don't send "copy" to the grid.
    const onCopy = (event: ClipboardEvent) => copy(event);
    document.addEventListener("copy", onCopy);
    return () => document.removeEventListener("copy", onCopy);
  }, []);

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    // Keys pressed in something inside the grid are left to that element.
    if (event.target !== event.currentTarget) return;
    openContextMenuFromKey(event);
    if (event.defaultPrevented) return;
    // Enter picks only where picking is asked for. With Shift, or without onPick, it goes on to
    // the keys that move.
    if (event.key === "Enter" && !event.shiftKey && onPick) {
      event.preventDefault();
      onPick(rect);
      return;
    }
    // Steps start from the focus, not the anchor. With Shift the anchor stays: from A9, one step
    // down and one to the right select A9:B10. Keys that lead nowhere are left to the browser.
    const next = cellAfterKey(event, selection.focus, sheet.merges, geometry);
    if (!next) return;
    event.preventDefault();
    onSelect({ anchor: event.shiftKey ? selection.anchor : next, focus: next, reveal: next });
  };
  // Runs in the capture phase, so the selection is changed before the menu's own handler. A right
  // click within the selection keeps it; one outside selects the cell under the pointer.
  const onContextMenu = (event: MouseEvent<HTMLElement>) => {
    if (!grid) return;
    const cell = cellAtPoint(geometry, grid, event);
    // From the keyboard, the event is made by the app and names no cell: the menu is for the selection.
    if (event.nativeEvent.isTrusted && !containsCell(rect, cell)) onSelect({ anchor: cell, focus: cell });
  };
  return (
    <ContextMenu>
      <ContextMenuTrigger
        ref={ref}
        role="grid"
        tabIndex={0}
        aria-label={label}
        aria-rowcount={sheet.rows + 1}
        aria-colcount={sheet.columns + 1}
        aria-multiselectable
        aria-activedescendant={activeId}
        onPointerDown={(event) =>
          followGridPointer(event, {
            geometry,
            size: sheet,
            anchor: selection.anchor,
            // Names no cell to reveal, so the sheet doesn't jump under the pointer.
            select: (anchor, focus) => onSelect({ anchor, focus }),
            resize: onResize,
            // Worked out from the cells handed over, as rect may still be that of an earlier
            // render when the pointer lets go. Merged ranges are taken in whole.
            onEnd: (anchor, focus) => onPick?.(selectionRect(anchor, focus, sheet, sheet.merges)),
          })
        }
        onKeyDown={onKeyDown}
        onContextMenuCapture={onContextMenu}
        className={cn(
          "group/grid min-h-0 flex-1 overflow-auto overscroll-contain bg-canvas select-none",
          sheetTextClass,
          onPick && "cursor-cell",
        )}
      >
        <SheetCanvas
          grid={grid}
          sheet={sheet}
          geometry={geometry}
          rect={rect}
          active={active}
          activeId={activeId}
          pattern={pattern}
          notes={notes}
          onSelectAll={onSelectAll}
        />
      </ContextMenuTrigger>
      <FreezeMenu
        label={`Actions for ${label}`}
        grid={grid}
        geometry={geometry}
        rect={rect}
        onFreeze={onFreeze}
      />
    </ContextMenu>
  );
}

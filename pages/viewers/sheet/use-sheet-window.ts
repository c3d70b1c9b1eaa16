import { useCallback, useMemo, useSyncExternalStore } from "react";
import { visibleWindow } from "./grid-geometry.ts";
import { type Offsets, visibleIndexes } from "./offsets.ts";

/** Before the grid has a size. */
const firstWindow = "0 47 0 15";

/** The rows and columns to draw, as the grid is scrolled and resized. */
export function useSheetWindow(
  grid: HTMLElement | null,
  rowOffsets: Offsets,
  columnOffsets: Offsets,
): { readonly rows: readonly number[]; readonly columns: readonly number[] } {
  const subscribe = useCallback(
    (listener: () => void) => {
      if (!grid) return () => undefined;
      let frame = 0;
      const later = () => {
        frame ||= requestAnimationFrame(() => {
          frame = 0;
          listener();
        });
      };
      const sizes = new ResizeObserver(later);
      sizes.observe(grid);
      grid.addEventListener("scroll", later, { passive: true });
      return () => {
        cancelAnimationFrame(frame);
        sizes.disconnect();
        grid.removeEventListener("scroll", later);
      };
    },
    [grid],
  );
  // Joined to a text, so that an unchanged window compares as equal and draws nothing.
  const drawn = useSyncExternalStore(subscribe, () => {
    if (!grid) return firstWindow;
    const { rows, columns } = visibleWindow(grid, rowOffsets, columnOffsets);
    return [...rows, ...columns].join(" ");
  });
  const [top = 0, bottom = 0, left = 0, right = 0] = drawn.split(" ").map(Number);
  const rows = useMemo(
    () => visibleIndexes(rowOffsets, [top, Math.min(bottom, rowOffsets.length - 2)]),
    [rowOffsets, top, bottom],
  );
  const columns = useMemo(
    () => visibleIndexes(columnOffsets, [left, Math.min(right, columnOffsets.length - 2)]),
    [columnOffsets, left, right],
  );
  return { rows, columns };
}

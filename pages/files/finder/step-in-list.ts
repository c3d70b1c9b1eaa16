/** Where an arrow key leads from an item; nothing when it leads out. A table has no columns to go to. */
export function stepInList(
  index: number,
  direction: "left" | "right" | "up" | "down",
  count: number,
  gridColumns: number | undefined,
): number | undefined {
  const columns = gridColumns ?? 1;
  if (gridColumns === undefined && (direction === "left" || direction === "right")) return undefined;
  const target = index + { left: -1, right: 1, up: -columns, down: columns }[direction];
  const isLastRow = Math.floor(index / columns) === Math.floor((count - 1) / columns);
  if (direction === "down" && target >= count && !isLastRow) return count - 1;
  return target >= 0 && target < count ? target : undefined;
}

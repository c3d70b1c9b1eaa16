type Box = Pick<DOMRect, "top" | "bottom" | "left">;

/** Rows count for far more than columns, so that the nearest row is always taken. */
const rowWeight = 10_000;

/** Which tile a key leads to; nothing when it leads nowhere. Tiles stand in reading order. */
export function nextTile(boxes: readonly Box[], from: number, key: string): number | undefined {
  const own = boxes[from];
  if (!own) return undefined;
  const nearest = (isBeyond: (box: Box) => boolean): number | undefined => {
    const distance = ({ top, left }: Box): number =>
      Math.abs(top - own.top) * rowWeight + Math.abs(left - own.left);
    return [...boxes.keys()]
      .filter((index) => isBeyond(boxes[index]!))
      .toSorted((one, other) => distance(boxes[one]!) - distance(boxes[other]!))[0];
  };
  switch (key) {
    case "ArrowLeft":
      return from > 0 ? from - 1 : undefined;
    case "ArrowRight":
      return from < boxes.length - 1 ? from + 1 : undefined;
    case "Home":
      return 0;
    case "End":
      return boxes.length - 1;
    case "ArrowUp":
      return nearest(({ bottom }) => bottom <= own.top + 1);
    case "ArrowDown":
      return nearest(({ top }) => top >= own.bottom - 1);
    default:
      return undefined;
  }
}

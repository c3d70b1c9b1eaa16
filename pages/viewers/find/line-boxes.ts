import type { TextMap } from "./text-map.ts";

/** In parts of the box around it. */
export interface LineBox {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** Where a passage is drawn: one box for each of its lines, however many pieces a line is made of. */
export function lineBoxes(
  { nodes, starts }: TextMap,
  start: number,
  end: number,
  around: DOMRect,
): readonly LineBox[] {
  const lines: DOMRect[] = [];
  const range = document.createRange();
  nodes.forEach((node, index) => {
    const from = starts[index]!;
    if (from >= end || from + node.length <= start) return;
    range.setStart(node, Math.max(0, start - from));
    range.setEnd(node, Math.min(node.length, end - from));
    for (const piece of range.getClientRects()) {
      if (piece.width === 0 || piece.height === 0) continue;
      const line = lines.at(-1);
      if (line && isSameLine(line, piece)) lines[lines.length - 1] = union(line, piece);
      else lines.push(piece);
    }
  });
  return lines.map(({ left, top, width, height }) => ({
    left: (left - around.left) / around.width,
    top: (top - around.top) / around.height,
    width: width / around.width,
    height: height / around.height,
  }));
}

function isSameLine(one: DOMRect, other: DOMRect): boolean {
  const overlap = Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top);
  return overlap > Math.min(one.height, other.height) / 2;
}

function union(one: DOMRect, other: DOMRect): DOMRect {
  const left = Math.min(one.left, other.left);
  const top = Math.min(one.top, other.top);
  return new DOMRect(
    left,
    top,
    Math.max(one.right, other.right) - left,
    Math.max(one.bottom, other.bottom) - top,
  );
}

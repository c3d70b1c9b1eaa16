/** Leads from the text of a rendered page to the nodes that show it, and back. */
export interface TextMap {
  readonly text: string;
  /** In the order of the page. */
  readonly nodes: readonly Text[];
  /** Where in `text` each node begins. */
  readonly starts: readonly number[];
  /** Where in `text` each paragraph begins, as far as that can be told. */
  readonly paragraphs: readonly number[];
}

const maps = new WeakMap<Element, TextMap>();

/** Makes the text of an element known to whoever turns a selection into a passage. */
export function registerTextMap(element: Element, text: TextMap | undefined): void {
  if (text) maps.set(element, text);
  else maps.delete(element);
}

export function textMapOf(element: Element): TextMap | undefined {
  return maps.get(element);
}

/** Where in the text a point of the page lies, such as the end of a selection. */
export function textOffsetOfPoint({ text, nodes, starts }: TextMap, node: Node, offset: number): number {
  const own = nodes.indexOf(node as Text);
  if (own >= 0) return starts[own]! + offset;
  const point = document.createRange();
  point.setStart(node, offset);
  let [low, high] = [0, nodes.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (point.comparePoint(nodes[middle]!, 0) < 0) low = middle + 1;
    else high = middle;
  }
  return starts[low] ?? text.length;
}

/** The point of the page where a passage begins or ends. Between two nodes, it ends with the first and begins with the second. */
export function pointOfTextOffset(
  { nodes, starts }: TextMap,
  offset: number,
  isEnd: boolean,
): readonly [node: Text, offset: number] {
  const index = Math.max(
    0,
    starts.findLastIndex((start) => (isEnd ? start < offset : start <= offset)),
  );
  const node = nodes[index]!;
  return [node, Math.min(node.length, offset - starts[index]!)];
}

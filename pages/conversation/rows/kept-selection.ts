import { passageTextMap } from "~/pages/viewers/find/passage-text-map.ts";
import { pointOfTextOffset, textOffsetOfPoint } from "~/pages/viewers/find/text-map.ts";

/** Where a selection was made from and to, in the text of an element. */
export interface KeptSelection {
  readonly from: number;
  readonly to: number;
}

/** What is selected of an element, and nothing around it. */
export function selectionIn(element: Element): KeptSelection | undefined {
  const selection = document.getSelection();
  if (!selection || selection.isCollapsed) return undefined;
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
  if (!element.contains(anchorNode) || !element.contains(focusNode)) return undefined;
  const text = passageTextMap(element);
  return {
    from: textOffsetOfPoint(text, anchorNode!, anchorOffset),
    to: textOffsetOfPoint(text, focusNode!, focusOffset),
  };
}

/** Selects the same words in an element that has come in the other's place. */
export function selectAgain(element: Element, { from, to }: KeptSelection): void {
  const text = passageTextMap(element);
  if (text.nodes.length === 0) return;
  document
    .getSelection()
    ?.setBaseAndExtent(
      ...pointOfTextOffset(text, from, from > to),
      ...pointOfTextOffset(text, to, to >= from),
    );
}

import { textMapOf, textOffsetOfPoint } from "~/pages/viewers/find/text-map.ts";

export interface PassageSelection {
  /** Of the document, from 1 on; 0 for a text without pages. */
  readonly page: number;
  /** All of the page. */
  readonly text: string;
  readonly start: number;
  readonly end: number;
  /** The selection went on over other pages. */
  readonly clipped: boolean;
}

/** What a person has selected of a document's text. */
export function selectionToPassage(container: Element): PassageSelection | undefined {
  const selection = document.getSelection();
  if (!selection || selection.isCollapsed || selection.rangeCount === 0) return undefined;
  const range = selection.getRangeAt(0);
  const passages = [...container.querySelectorAll<HTMLElement>("[data-passage-text]")].flatMap((element) => {
    const map = textMapOf(element);
    if (!map || !range.intersectsNode(element)) return [];
    const start = textOffsetOfPoint(map, range.startContainer, range.startOffset);
    const end = textOffsetOfPoint(map, range.endContainer, range.endOffset);
    if (map.text.slice(start, end).trim() === "") return [];
    return [{ page: Number(element.dataset["page"]), text: map.text, start, end }];
  });
  return passages[0] && { ...passages[0], clipped: passages.length > 1 };
}

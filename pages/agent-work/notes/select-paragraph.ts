import { pointOfTextOffset, type TextMap, textMapOf } from "~/pages/viewers/find/text-map.ts";
import type { PassageSelection } from "./selection-to-passage.ts";

export type Passage = Pick<PassageSelection, "page" | "start" | "end">;

interface Page {
  readonly page: number;
  readonly map: TextMap;
}

/**
 * Selects the paragraph after a passage or before it. Without one in sight, it goes by the first words there. Gives the
 * paragraph and its words; nothing at either end of what is laid out.
 */
export function selectParagraph(
  view: HTMLElement,
  passage: Passage | undefined,
  step: 1 | -1,
): (Passage & { readonly words: string }) | undefined {
  const pages = [...view.querySelectorAll<HTMLElement>("[data-passage-text]")].flatMap((element) => {
    const map = textMapOf(element);
    return map ? [{ page: Number(element.dataset["page"]), map }] : [];
  });
  const from = passage && isInSight(view, pages, passage) ? passage : firstInSight(view, pages);
  if (!from) return undefined;
  const paragraphs = pages.flatMap(paragraphsOf);
  const next =
    step > 0
      ? paragraphs.find(({ page, start }) => page > from.page || (page === from.page && start >= from.end))
      : paragraphs.findLast(
          ({ page, start }) => page < from.page || (page === from.page && start < from.start),
        );
  if (!next) return undefined;
  const [first, last] = [
    pointOfTextOffset(next.map, next.start, false),
    pointOfTextOffset(next.map, next.end, true),
  ];
  document.getSelection()!.setBaseAndExtent(...first, ...last);
  // Of one that is taller than the view, the beginning shows.
  for (const [node] of [last, first]) node.parentElement!.scrollIntoView({ block: "nearest" });
  const { page, map, start, end } = next;
  return { page, start, end, words: map.text.slice(start, end) };
}

/** Without the white space around them, and without those that are nothing else. */
function paragraphsOf({ page, map }: Page): readonly (Passage & Page)[] {
  return map.paragraphs.flatMap((from, index) => {
    const text = map.text.slice(from, map.paragraphs[index + 1]);
    const start = from + text.search(/\S/);
    return start < from ? [] : [{ page, map, start, end: from + text.trimEnd().length }];
  });
}

function isInSight(view: HTMLElement, pages: readonly Page[], { page, start }: Passage): boolean {
  const map = pages.find((one) => one.page === page)?.map;
  if (!map) return false;
  const { top, bottom } = placeOf(pointOfTextOffset(map, start, false)[0]);
  const sight = view.getBoundingClientRect();
  return bottom > sight.top && top < sight.bottom;
}

/** Where the text begins that one sees. */
function firstInSight(view: HTMLElement, pages: readonly Page[]): Passage | undefined {
  const { top } = view.getBoundingClientRect();
  for (const { page, map } of pages) {
    const index = map.nodes.findIndex((node) => node.data.trim() && placeOf(node).bottom > top);
    if (index >= 0) return { page, start: map.starts[index]!, end: map.starts[index]! };
  }
  return undefined;
}

function placeOf({ parentElement }: Text): DOMRect {
  return parentElement!.getBoundingClientRect();
}

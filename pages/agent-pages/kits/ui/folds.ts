import { sleep } from "./animation.ts";

interface FoldOptions {
  readonly before?: Node | null;
  readonly tag?: string;
}

const closingMs = 460;

/** Adds an element that unfolds into its place. */
export function foldIn(
  parent: Element,
  element: Element,
  { before = null, tag = "div" }: FoldOptions = {},
): Element {
  const fold = element.classList.contains("zk-fold") ? element : wrapped(element, tag);
  parent.insertBefore(fold, before);
  // Laid out closed first, so that opening has a start to move from.
  fold.getBoundingClientRect();
  requestAnimationFrame(() => fold.toggleAttribute("data-shown", true));
  return fold;
}

function wrapped(element: Element, tag: string): Element {
  const fold = document.createElement(tag);
  fold.className = "zk-fold";
  const inner = document.createElement("div");
  inner.append(element);
  fold.append(inner);
  return fold;
}

/** Folds an element away, and then removes it unless told to keep it. */
export async function foldOut(
  element: Element,
  { remove = true }: { readonly remove?: boolean } = {},
): Promise<void> {
  const folded = foldAround(element);
  folded.toggleAttribute("data-shown", false);
  await sleep(closingMs);
  if (remove) folded.remove();
}

export function setFold(element: Element, shown: boolean): void {
  foldAround(element).toggleAttribute("data-shown", shown);
}

function foldAround(element: Element): Element {
  return element.closest(".zk-fold") ?? element;
}

import { type RefObject, useEffect } from "react";

const mentionSelector = "[data-mention]";

/** Lets selected mentions show it, and copies them so that they can be pasted into a message again. */
export function useMentionCopy(container: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = container.current;
    if (!element) return undefined;
    let hadSelected = false;
    const mark = () => {
      const selection = document.getSelection();
      const hasSelected = selection !== null && !selection.isCollapsed;
      // The caret moves with each letter that is typed.
      if (hasSelected || hadSelected) markSelected(element, hasSelected ? selection : undefined);
      hadSelected = hasSelected;
    };
    const copy = (event: ClipboardEvent) => {
      const selection = document.getSelection();
      const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
      if (!event.clipboardData || !range?.cloneContents().querySelector(mentionSelector)) return;
      event.clipboardData.setData("text/plain", textOfRangeWithMentions(range));
      event.preventDefault();
    };
    document.addEventListener("selectionchange", mark);
    element.addEventListener("copy", copy);
    return () => {
      document.removeEventListener("selectionchange", mark);
      element.removeEventListener("copy", copy);
    };
  }, [container]);
}

/** The text as the browser would copy it, with each mention as the link that it is in a message. */
export function textOfRangeWithMentions(range: Range): string {
  const { commonAncestorContainer: around } = range;
  const nearest = around instanceof Element ? around : around.parentElement;
  const copy = document.createElement("div");
  copy.append(range.cloneContents());
  for (const mention of copy.querySelectorAll<HTMLElement>(mentionSelector)) {
    mention.replaceWith(mention.dataset["mention"] ?? "");
  }
  // The icon before a web address holds an invisible character, which would become part of the copied address. What is
  // inert, such as a closed fold, can't be selected.
  for (const part of copy.querySelectorAll(".work-link-icon, [inert]")) part.remove();
  // What is drawn only near the view would have no text here.
  for (const part of copy.querySelectorAll<HTMLElement>("*")) part.style.contentVisibility = "visible";
  copy.style.position = "fixed";
  copy.style.left = "-10000px";
  if (nearest) copy.style.whiteSpace = getComputedStyle(nearest).whiteSpace;
  // `innerText` has line breaks only for elements that are laid out in the page.
  document.body.append(copy);
  const text = copy.innerText;
  copy.remove();
  return text;
}

function markSelected(container: HTMLElement, selection: Selection | undefined): void {
  for (const mention of container.querySelectorAll<HTMLElement>(mentionSelector))
    mention.toggleAttribute("data-in-selection", selection?.containsNode(mention, true) ?? false);
}

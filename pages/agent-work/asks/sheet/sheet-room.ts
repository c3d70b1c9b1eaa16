import { type RefObject, useLayoutEffect } from "react";

interface Parts {
  readonly sheet: RefObject<HTMLElement | null>;
  readonly content: RefObject<HTMLElement | null>;
  readonly list: RefObject<HTMLElement | null>;
}

/** Keeps a shown sheet within the messages it lies over, and tells them how much of them it covers. */
export function useSheetRoom({ sheet, content, list }: Parts, isShown: boolean): void {
  useLayoutEffect(() => {
    const [box, inner, messages] = [sheet.current, content.current, list.current];
    if (!isShown || !box || !inner || !messages) return undefined;
    const mark = (): void => {
      const { scrollTop, clientHeight } = box;
      // Not what there is to scroll, which is more for as long as a part of it moves into place.
      const { offsetHeight } = inner;
      box.toggleAttribute("data-tall", offsetHeight > clientHeight + 1);
      box.toggleAttribute("data-above", scrollTop > 0);
      box.toggleAttribute("data-below", scrollTop + clientHeight < offsetHeight - 1);
    };
    const measure = (): void => {
      const margin = Number.parseFloat(getComputedStyle(box).marginBottom);
      box.style.maxHeight = `${messages.clientHeight - margin}px`;
      messages.dataset["asked"] = String(box.offsetHeight + margin);
      mark();
    };
    const sizes = new ResizeObserver(measure);
    for (const element of [box, inner, messages]) sizes.observe(element);
    box.addEventListener("scroll", mark, { passive: true });
    measure();
    return () => {
      sizes.disconnect();
      box.removeEventListener("scroll", mark);
      delete messages.dataset["asked"];
    };
  }, [sheet, content, list, isShown]);
}

import { useCallback, useEffect, useState } from "react";

/**
 * Whether the text has outgrown one line. It keeps its room until it is emptied, so that nothing flips back.
 * The check is for the moment after a change, before it is painted.
 */
export function useExpanded(
  box: { readonly current: HTMLElement | null },
  isEmpty: boolean,
): readonly [isExpanded: boolean, check: () => void] {
  const [isExpanded, setExpanded] = useState(!isEmpty);
  if (isEmpty && isExpanded) setExpanded(false);
  const check = useCallback(() => {
    const paragraph = box.current?.querySelector(".work-composer-editor > p");
    if (paragraph && isTall(paragraph)) setExpanded(true);
  }, [box]);
  useEffect(() => {
    const observer = new ResizeObserver(check);
    observer.observe(box.current!.querySelector(".work-composer-editor")!);
    return () => observer.disconnect();
  }, [box, check]);
  return [isExpanded, check];
}

function isTall(paragraph: Element): boolean {
  return paragraph.clientHeight > 1.8 * Number.parseFloat(getComputedStyle(paragraph).lineHeight);
}

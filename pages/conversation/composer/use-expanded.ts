import { useCallback, useEffect, useState } from "react";

/**
 * Whether the text has outgrown one line. That holds until the text is emptied: in the wider field it may fit on one
 * line again, and the layout would flip back and forth. `check` belongs right after each change of the text.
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

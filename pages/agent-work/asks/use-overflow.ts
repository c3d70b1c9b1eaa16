import { type RefObject, useEffect, useState } from "react";

/** Whether the element holds more than it shows. The last answer stays while it isn't measured. */
export function useOverflow(element: RefObject<HTMLElement | null>, isClamped: boolean): boolean {
  const [isCut, setCut] = useState(false);
  useEffect(() => {
    const current = element.current;
    if (!isClamped || !current) return undefined;
    const sizes = new ResizeObserver(() => setCut(current.scrollHeight > current.clientHeight + 1));
    sizes.observe(current);
    return () => sizes.disconnect();
  }, [element, isClamped]);
  return isCut;
}

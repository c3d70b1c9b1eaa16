import { useCallback, useSyncExternalStore } from "react";

/** Whether a strip can be scrolled to the left and to the right. */
export function useScrollRoom(strip: HTMLElement | null): readonly [left: boolean, right: boolean] {
  const subscribe = useCallback(
    (listener: () => void) => {
      if (!strip) return () => undefined;
      const sizes = new ResizeObserver(listener);
      sizes.observe(strip);
      strip.addEventListener("scroll", listener, { passive: true });
      return () => {
        sizes.disconnect();
        strip.removeEventListener("scroll", listener);
      };
    },
    [strip],
  );
  const readRoom = () => {
    if (!strip) return "";
    const { scrollLeft, clientWidth, scrollWidth } = strip;
    // Half pixels of a zoomed page count for nothing.
    return `${scrollLeft > 1 ? "left" : ""} ${scrollLeft + clientWidth < scrollWidth - 1 ? "right" : ""}`;
  };
  const room = useSyncExternalStore(subscribe, readRoom, readRoom);
  return [room.includes("left"), room.includes("right")];
}

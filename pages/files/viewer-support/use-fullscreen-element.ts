import { type RefObject, useCallback, useSyncExternalStore } from "react";

/** Whether an element fills the screen. */
export function useFullscreenElement(element: RefObject<Element | null>): boolean {
  return useSyncExternalStore(
    followFullscreen,
    useCallback(() => element.current !== null && document.fullscreenElement === element.current, [element]),
  );
}

function followFullscreen(listener: () => void): () => void {
  document.addEventListener("fullscreenchange", listener);
  return () => document.removeEventListener("fullscreenchange", listener);
}

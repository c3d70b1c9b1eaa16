/*
 * Reads the document's fullscreen element as an external store, so a fullscreen change renders the
 * component again only when the answer for its own element flips.
 */
import { useSyncExternalStore } from "react";

/** Whether an element fills the screen. */
export function useFullscreenElement(element: Element | null): boolean {
  return useSyncExternalStore(
    followFullscreen,
    () => element !== null && document.fullscreenElement === element,
  );
}

/**
 * Stands outside the hook to keep one identity, since React would subscribe anew whenever it got a
 * different function.
 */
function followFullscreen(listener: () => void): () => void {
  document.addEventListener("fullscreenchange", listener);
  return () => document.removeEventListener("fullscreenchange", listener);
}

import { useEffect, useState } from "react";

const settleMs = 500;

/**
 * The window has been in front for a moment. Until then a press may have been meant for whatever lay over it, so
 * nothing that matters may be confirmed.
 */
export function useSettledFocus(enabled: boolean): boolean {
  const [isSettled, setSettled] = useState(false);
  useEffect(() => {
    if (!enabled) return undefined;
    const listening = new AbortController();
    const { signal } = listening;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const unsettle = () => {
      clearTimeout(timer);
      setSettled(false);
    };
    const settle = () => {
      unsettle();
      if (document.visibilityState === "visible" && document.hasFocus())
        timer = setTimeout(() => setSettled(true), settleMs);
    };
    window.addEventListener("focus", settle, { signal });
    window.addEventListener("blur", unsettle, { signal });
    document.addEventListener("visibilitychange", settle, { signal });
    settle();
    return () => {
      listening.abort();
      unsettle();
    };
  }, [enabled]);
  return enabled && isSettled;
}

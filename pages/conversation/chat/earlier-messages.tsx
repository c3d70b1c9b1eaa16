import { useEffect, useEffectEvent, useRef } from "react";
import type { Thread } from "~/pages/threads/thread.ts";
import { Button, Spinner } from "~/pages/ui/button.tsx";

interface EarlierMessagesProps {
  readonly earlier: Pick<Thread["earlier"], "loading" | "error" | "load">;
  /** Runs right before the log grows. */
  readonly onLoad: () => void;
}

/** Stands above the first message while there are earlier ones, and loads them as the person comes near. */
export function EarlierMessages(props: EarlierMessagesProps) {
  const { earlier, onLoad } = props;
  const { loading, error, load } = earlier;
  const marker = useRef<HTMLDivElement>(null);
  const loadNow = useEffectEvent(() => load(onLoad));
  const isWaiting = !loading && !error;
  useEffect(() => {
    if (!isWaiting || !marker.current) return undefined;
    const observer = new IntersectionObserver(
      (changes) => {
        if (changes.some(({ isIntersecting }) => isIntersecting)) loadNow();
      },
      { root: marker.current.parentElement, rootMargin: "100% 0px 0px" },
    );
    observer.observe(marker.current);
    return () => observer.disconnect();
  }, [isWaiting]);
  return (
    <div
      ref={marker}
      data-earlier=""
      tabIndex={-1}
      className="flex min-h-7 items-center justify-center gap-2 text-meta"
    >
      {loading && (
        <>
          <Spinner size="sm" />
          <span role="status">Loading earlier messages…</span>
        </>
      )}
      {error && !loading && (
        <>
          <span role="alert">Couldn’t load earlier messages. {error}</span>
          <Button
            variant="secondary"
            size="xs"
            onClick={() => {
              // The button goes away, and the keyboard must not lose its place.
              marker.current?.focus({ preventScroll: true });
              load(onLoad);
            }}
          >
            Retry
          </Button>
        </>
      )}
    </div>
  );
}

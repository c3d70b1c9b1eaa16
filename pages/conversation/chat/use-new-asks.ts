import { useEffect, useRef } from "react";

/** Tells when an ask shows up that wasn't there before. */
export function useNewAsks(asks: readonly { readonly key: string }[], onAsk: (() => void) | undefined): void {
  const known = useRef<ReadonlySet<string>>(new Set());
  useEffect(() => {
    const isNew = asks.some(({ key }) => !known.current.has(key));
    known.current = new Set(asks.map(({ key }) => key));
    if (isNew) onAsk?.();
  }, [asks, onAsk]);
}

import { useEffect, useRef, useState } from "react";

const longEnoughToReadMs = 600;
const settleMs = 250;

/** Gives words time to be read: of those that change faster, only the last ones show. */
export function useHeldText(text: string): string {
  const [shown, setShown] = useState(text);
  const last = useRef({ text: "", at: 0 });
  useEffect(() => {
    if (last.current.text !== shown) last.current = { text: shown, at: performance.now() };
    if (text === shown) return undefined;
    const left = last.current.at + longEnoughToReadMs - performance.now();
    const timer = setTimeout(() => setShown(text), Math.max(settleMs, left));
    return () => clearTimeout(timer);
  }, [text, shown]);

  if (!shown && text) {
    setShown(text);
    return text;
  }
  return shown;
}

import { useEffect, useRef, useState } from "react";

const longEnoughToReadMs = 600;
const settleMs = 250;

/** Gives words time to be read: of those that change faster, only the last ones show. Another subject begins anew. */
export function useHeldText(text: string, subject = ""): string {
  const [shown, setShown] = useState({ text, subject });
  const since = useRef<{ readonly shown: typeof shown; readonly at: number }>(undefined);
  useEffect(() => {
    if (since.current?.shown !== shown) since.current = { shown, at: performance.now() };
    if (text === shown.text) return undefined;
    const left = since.current.at + longEnoughToReadMs - performance.now();
    const timer = setTimeout(() => setShown({ text, subject }), Math.max(settleMs, left));
    return () => clearTimeout(timer);
  }, [text, subject, shown]);

  if ((!shown.text && text) || shown.subject !== subject) {
    setShown({ text, subject });
    return text;
  }
  return shown.text;
}

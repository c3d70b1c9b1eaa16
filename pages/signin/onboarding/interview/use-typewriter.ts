import { useEffect, useState } from "react";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";

const stepMs = 24;
const lettersPerStep = 2;

/** As much of a text as has been typed so far. A text that goes on is typed on; another one starts afresh. */
export function useTypewriter(text: string): string {
  const [isStill] = useState(prefersReducedMotion);
  const [typed, setTyped] = useState("");
  const isContinued = text.startsWith(typed);
  if (!isContinued) setTyped("");
  const shown = isStill ? text : isContinued ? typed : "";
  useEffect(() => {
    if (shown === text) return undefined;
    const timer = setTimeout(() => setTyped(text.slice(0, nextEnd(text, shown.length))), stepMs);
    return () => clearTimeout(timer);
  }, [shown, text]);
  return shown;
}

/** A letter of two code units is never cut in half. */
function nextEnd(text: string, start: number): number {
  const end = start + lettersPerStep;
  return /[\uDC00-\uDFFF]/.test(text.charAt(end)) ? end + 1 : end;
}

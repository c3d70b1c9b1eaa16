import { useEffect, useState } from "react";

const closingMs = 250;

/** Keeps a value for a moment after it has gone, for what shows it to close with it. */
export function useClosingValue<Value>(value: Value | undefined): Value | undefined {
  const [kept, setKept] = useState(value);
  if (value !== undefined && value !== kept) setKept(value);
  const isClosing = value === undefined && kept !== undefined;
  useEffect(() => {
    if (!isClosing) return undefined;
    const timer = setTimeout(() => setKept(undefined), closingMs);
    return () => clearTimeout(timer);
  }, [isClosing]);
  return value ?? kept;
}

import { useLayoutEffect, useRef } from "react";

/** What the latest render gave, for a function that outlives its own. */
export function useLatest<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  });
  return latest;
}

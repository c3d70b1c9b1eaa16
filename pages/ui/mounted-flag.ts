import { useEffect, useState } from "react";

/** Its initial value for the first frame, then true: what starts from a style needs that style drawn once. */
export function useMountedFlag(initial = false): boolean {
  const [isMounted, setMounted] = useState(initial);
  useEffect(() => {
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => setMounted(true));
    });
    return () => cancelAnimationFrame(frame);
  }, []);
  return isMounted;
}

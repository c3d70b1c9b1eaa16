import { useEffect, useEffectEvent } from "react";

/** The buttons at a mouse's side. */
const sideButtons = { back: 3, forward: 4 } as const;

/**
 * A mouse's own buttons lead through the places of the app. The browser would go by its history, which also has the steps
 * within the pages that the agent makes.
 */
export function useMouseSteps(step: (direction: keyof typeof sideButtons) => void): void {
  const take = useEffectEvent((event: MouseEvent) => {
    const direction = (["back", "forward"] as const).find((one) => sideButtons[one] === event.button);
    if (!direction) return;
    event.preventDefault();
    if (event.type === "mouseup") step(direction);
  });
  useEffect(() => {
    const hearing = new AbortController();
    for (const type of ["mousedown", "mouseup"] as const)
      window.addEventListener(type, (event) => take(event), { capture: true, signal: hearing.signal });
    return () => hearing.abort();
  }, []);
}

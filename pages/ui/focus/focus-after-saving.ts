import { useLayoutEffect, useRef } from "react";

/** A field loses the focus when it is disabled, as while it is saved. Afterwards it has it again, if nothing else has. */
export function useFocusAfterSaving(isDisabled = false): void {
  const left = useRef<HTMLElement>(undefined);
  useLayoutEffect(() => {
    const { activeElement, body } = document;
    // A disabled element keeps the focus until the next frame.
    if (isDisabled) {
      left.current =
        activeElement instanceof HTMLElement && activeElement.matches(":disabled")
          ? activeElement
          : undefined;
      return;
    }
    if (activeElement === body) left.current?.focus({ preventScroll: true });
    left.current = undefined;
  }, [isDisabled]);
}

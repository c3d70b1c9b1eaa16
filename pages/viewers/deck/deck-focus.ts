/*
 * Compares a deck's state with that of the previous render and moves the focus when its old place
 * is gone or disabled.
 */
import { type RefObject, useEffect, useRef } from "react";
import { takeFreeFocus } from "~/pages/ui/focus/take-free-focus.ts";

interface DeckState {
  readonly isGrid: boolean;
  readonly isPresenting: boolean;
}

/** Keeps the keys of a deck working: whatever goes away or stops working under the focus hands it on. */
export function useDeckFocus(
  root: RefObject<HTMLElement | null>,
  stage: HTMLElement | null,
  present: RefObject<HTMLElement | null>,
  { isGrid, isPresenting }: DeckState,
): void {
  const before = useRef({ isGrid, isPresenting });
  // Has no dependency list on purpose: a button can become disabled, as at the last slide, without
  // either flag changing.
  useEffect(() => {
    const last = before.current;
    // Stored before the early return below, so that each change of state is acted on once.
    before.current = { isGrid, isPresenting };
    if (last.isPresenting && !isPresenting) {
      present.current?.focus();
      return;
    }
    const focused = document.activeElement;
    const isInside = root.current?.contains(focused) ?? false;
    const hasLostPlace = last.isGrid !== isGrid && !isInside;
    const isStuck = isInside && focused?.matches(":disabled, [aria-disabled=true]") === true;
    // In the grid the focus goes to the current slide's item, otherwise to the stage.
    if (hasLostPlace || isStuck)
      (isGrid ? root.current?.querySelector<HTMLElement>("[aria-current]") : stage)?.focus();
  });

  useEffect(() => {
    if (stage) takeFreeFocus(stage);
  }, [stage]);
}

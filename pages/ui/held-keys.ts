/** They choose, send or close. */
const decidingKeys: ReadonlySet<string> = new Set(["Enter", " ", "Escape"]);

/**
 * A key that is held a moment too long goes on pressing. What took the focus meanwhile, such as the button of a menu
 * that just closed, must not take that for a press of its own.
 */
export function keepHeldKeysInPlace(): () => void {
  let pressedIn: EventTarget | null = null;
  const hear = (event: KeyboardEvent): void => {
    if (!decidingKeys.has(event.key)) return;
    if (!event.repeat) pressedIn = event.target;
    else if (event.target !== pressedIn || isMenuItem(event.target)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  window.addEventListener("keydown", hear, { capture: true });
  return () => window.removeEventListener("keydown", hear, { capture: true });
}

/** On a busy machine it keeps the focus for a while after it was chosen, and would be chosen again and again. */
function isMenuItem(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest('[role^="menuitem"]') !== null;
}

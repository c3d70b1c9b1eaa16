/** Gives what has just opened the keys when nothing has them, or only the dialog that was opened for it. */
export function takeFreeFocus(opened: HTMLElement | null): void {
  const focused = document.activeElement ?? document.body;
  const isFree = focused === document.body || focused.closest("[role=dialog]") !== null;
  if (opened && isFree && focused !== opened && focused.contains(opened))
    opened.focus({ preventScroll: true });
}

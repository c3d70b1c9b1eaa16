/** Gives a new viewer the keys when nothing has them, or only the dialog that was opened for it. */
export function takeFreeFocus(viewer: HTMLElement): void {
  const focused = document.activeElement ?? document.body;
  const isFree = focused === document.body || focused.closest("[role=dialog]") !== null;
  if (isFree && focused !== viewer && focused.contains(viewer)) viewer.focus({ preventScroll: true });
}

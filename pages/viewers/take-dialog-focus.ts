/** Gives a viewer the keys of the dialog that was opened for it, unless something inside has them already. */
export function takeDialogFocus(viewer: HTMLElement): void {
  const focused = document.activeElement;
  if (focused?.closest("[role=dialog]") && focused !== viewer && focused.contains(viewer))
    viewer.focus({ preventScroll: true });
}

/** Gives what has just opened the keys when nothing has them, or only the dialog or panel that was opened for it. */
export function takeFreeFocus(opened: HTMLElement | null): void {
  const { activeElement, body } = document;
  // What has been made inert keeps the focus until the next frame.
  const focused = !activeElement || activeElement.closest("[inert]") ? body : activeElement;
  if (opened && focused !== opened && focused.contains(opened)) opened.focus({ preventScroll: true });
}

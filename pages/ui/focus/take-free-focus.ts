import { isThere } from "./lost-focus.ts";

/** Gives the focus to what has just opened, unless something other than the dialog or panel around it has it. */
export function takeFreeFocus(opened: HTMLElement | null): void {
  const { activeElement, body } = document;
  // An element that has just been hidden or become inert keeps the focus until the next frame, and counts as none.
  const focused = activeElement && isThere(activeElement) ? activeElement : body;
  if (opened && focused !== opened && focused.contains(opened)) opened.focus({ preventScroll: true });
}

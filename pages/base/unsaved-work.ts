/**
 * Whoever holds unsaved work refuses the window's "beforeunload". These two let a step that ends in a new document
 * ask the person before it changes anything, and then go without a second question.
 */

export function hasUnsavedWork(): boolean {
  return !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
}

/** Gives what takes it back, for a step that fails. */
export function leaveWithoutAsking(): () => void {
  const letGo = (event: Event): void => event.stopImmediatePropagation();
  window.addEventListener("beforeunload", letGo, { capture: true });
  return () => window.removeEventListener("beforeunload", letGo, { capture: true });
}

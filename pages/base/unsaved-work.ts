/**
 * Whoever holds unsaved work refuses the window's "beforeunload". These two let a step that ends in a new document
 * ask the person before it changes anything, and then go without a second question.
 */

export function hasUnsavedWork(): boolean {
  return !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
}

export function leaveWithoutAsking(): void {
  window.addEventListener("beforeunload", (event) => event.stopImmediatePropagation(), { capture: true });
}

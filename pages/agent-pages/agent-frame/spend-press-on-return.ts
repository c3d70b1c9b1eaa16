import { spendPress } from "../frame/spend-press.ts";

const textFields = "input:not([type=file], [type=color]), textarea, [contenteditable]";

/**
 * After a press in an agent's page, the browser lets that page take the focus for some seconds, and so read what the
 * person goes on to type in the app. Using the press up when the person comes back prevents that. Gives what ends this.
 */
export function spendPressOnReturn(): () => void {
  const ending = new AbortController();
  const options = { capture: true, signal: ending.signal };
  let isPressing = false;
  let isBack = false;
  /** What had the focus last in the app. */
  let focused: HTMLElement | undefined;
  /** What a page took the focus from while the pointer was down. */
  let robbed: HTMLElement | undefined;

  const spend = (): void => {
    isBack = false;
    spendPress();
    if (document.activeElement instanceof HTMLIFrameElement) robbed?.focus({ preventScroll: true });
    robbed = undefined;
  };
  const release = (): void => {
    isPressing = false;
    // After the click that follows: it may open a dialog for files, for which the browser wants an unused press.
    if (isBack) setTimeout(spend);
  };
  window.addEventListener(
    "pointerdown",
    ({ target }) => {
      isPressing = true;
      // For a text field at once, before it has the focus that the page could take. Typing needs no press of its own.
      if (document.activeElement instanceof HTMLIFrameElement && (target as Element).closest(textFields))
        spendPress();
    },
    options,
  );
  window.addEventListener("focusin", ({ target }) => (focused = target as HTMLElement), options);
  window.addEventListener(
    "blur",
    ({ target }) => {
      if (target === window && isPressing) robbed = focused;
    },
    options,
  );
  window.addEventListener("pointerup", release, options);
  window.addEventListener("pointercancel", release, options);
  window.addEventListener(
    "focus",
    ({ target }) => {
      if (target !== window) return;
      isBack = true;
      if (!isPressing) spend();
    },
    options,
  );
  return () => ending.abort();
}

import { spendPress } from "../frame/spend-press.ts";

const textFields = "input:not([type=file], [type=color]), textarea, [contenteditable]";

/**
 * For some seconds after a press in it, a page could take the focus again, and with it what the person goes on to type.
 * So whoever comes back from a page leaves no press behind. Gives what ends this.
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
    // The click that follows may have to open a dialog for files, which takes a press.
    if (isBack) setTimeout(spend);
  };
  window.addEventListener(
    "pointerdown",
    ({ target }) => {
      isPressing = true;
      // Once the focus has moved, the page could be quicker. To write takes no press.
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

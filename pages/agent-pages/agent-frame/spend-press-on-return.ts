import { spendPress } from "../frame/spend-press.ts";

const textFields = "input, textarea, [contenteditable]";

/**
 * For some seconds after a press in it, a page could take the focus again, and with it what the person goes on to type.
 * So whoever comes back from a page leaves no press behind. Gives what ends this.
 */
export function spendPressOnReturn(): () => void {
  const ending = new AbortController();
  const options = { capture: true, signal: ending.signal };
  let isPressing = false;
  let isBack = false;
  /** Where the person is going to write. */
  let field: HTMLElement | undefined;

  const spend = (): void => {
    isBack = false;
    spendPress();
    // The page may have been quicker.
    if (document.activeElement instanceof HTMLIFrameElement) field?.focus({ preventScroll: true });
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
      field = (target as Element).closest<HTMLElement>(textFields) ?? undefined;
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

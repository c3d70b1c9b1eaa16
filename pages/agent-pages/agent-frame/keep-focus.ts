import { spendPress } from "../frame/spend-press.ts";

const textFields = "input:not([type=file], [type=color]), textarea, [contenteditable]";

/** A press in the page may be heard of only after the focus has gone there. */
const pressDelayMs = 250;

/** A page may want its first field to be ready. One that goes on at once is after what the person types. */
const mostThefts = 3;
const theftsWithinMs = 1000;

interface FocusKeeper {
  /** The person has pressed something in the page. */
  readonly pressed: () => void;
  /** Call it before the frame goes: the focus would go with it. */
  readonly stop: () => void;
}

/**
 * Whoever loses the focus to a page gets it back, unless the person has gone there: with a press in the page, with Tab,
 * or where the app has led. Calls the function for a page that doesn't give in.
 */
export function keepFocus(frame: HTMLIFrameElement, onStubborn: () => void): FocusKeeper {
  const ending = new AbortController();
  /** What last had the focus in the app. */
  let holder = document.activeElement as HTMLElement | null;
  let isInvited = false;
  /** The last press in the app brought the person back from the page. */
  let isBack = false;
  let thefts = 0;
  let lastTheft = -Infinity;

  const giveBack = (): void => {
    if (holder?.isConnected && holder !== document.body) holder.focus({ preventScroll: true });
    else window.focus();
  };
  const isStolen = (): boolean => !isInvited && document.activeElement === frame;
  const judge = (): void => {
    if (!isStolen()) return;
    giveBack();
    const now = performance.now();
    thefts = now - lastTheft < theftsWithinMs ? thefts + 1 : 1;
    lastTheft = now;
    if (thefts > mostThefts) onStubborn();
  };

  const listen = <Type extends keyof WindowEventMap>(
    type: Type,
    listener: (event: WindowEventMap[Type]) => void,
  ): void => window.addEventListener(type, listener, { capture: true, signal: ending.signal });
  // For some seconds, the browser lets a pressed page take the focus. Typing needs no press of its own.
  const spendInText = (target: EventTarget | null): void => {
    if (target instanceof Element && target.closest(textFields)) spendPress();
  };
  listen("pointerdown", ({ target }) => {
    isInvited = false;
    isBack = document.activeElement === frame;
    spendInText(target);
  });
  // After the click that follows: it may open a dialog for files, for which the browser wants an unused press.
  listen("pointerup", () => isBack && setTimeout(spendPress));
  listen("keydown", ({ key, ctrlKey, metaKey, target }) => {
    isInvited = key === "Tab";
    if (key.length === 1 && !ctrlKey && !metaKey) spendInText(target);
  });
  listen("focusin", ({ target }) => {
    isInvited = target === frame;
    if (!isInvited) holder = target as HTMLElement;
  });
  listen("blur", ({ target }) => {
    // While the focus moves, nobody can move it.
    if (target === window) setTimeout(judge, navigator.userActivation.isActive ? pressDelayMs : 0);
  });
  return {
    pressed: () => {
      isInvited = true;
    },
    stop: () => {
      ending.abort();
      if (isStolen()) giveBack();
    },
  };
}

import { spendPress } from "../frame/spend-press.ts";

const textFields = "input:not([type=file], [type=color]), textarea, [contenteditable]";

/** A press in the page may be heard of only after the focus has gone there. */
const pressDelayMs = 250;

/** A page may want its first field to be ready. One that goes on at once is after what the person types. */
const mostThefts = 3;
const theftsWithinMs = 1000;

/** What has the focus by right: something in the app, or the page that the person has gone into. */
let holder: Element | null = null;

/**
 * What to do when an open page turns out to have the focus, by its frame. The window hears of the first page that takes
 * it, and not of the next one that takes it from there.
 */
const judges = new Map<Element | null, () => void>();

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
  if (!judges.has(document.activeElement)) holder = document.activeElement;
  /** Wherever Tab leads is right. */
  let isTabbing = false;
  /** The last press in the app brought the person back from the page. */
  let isBack = false;
  let thefts = 0;
  let lastTheft = -Infinity;

  const giveBack = (): void => {
    if (holder instanceof HTMLElement && holder.isConnected && holder !== document.body)
      holder.focus({ preventScroll: true });
    else window.focus();
  };
  const isStolen = (): boolean => !isTabbing && document.activeElement === frame && holder !== frame;
  judges.set(frame, () => {
    if (!isStolen()) return;
    giveBack();
    const now = performance.now();
    thefts = now - lastTheft < theftsWithinMs ? thefts + 1 : 1;
    lastTheft = now;
    if (thefts > mostThefts) onStubborn();
  });
  // The window hears that it has lost the focus before that has arrived anywhere else.
  const judge = (wasAway = false): void => {
    if (ending.signal.aborted) return;
    const isAway = !document.hasFocus();
    if (isAway || wasAway) setTimeout(judge, pressDelayMs, isAway);
    else judges.get(document.activeElement)?.();
  };
  const comeBack = (): void => {
    if (judges.has(holder)) holder = null;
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
    isTabbing = false;
    comeBack();
    isBack = document.activeElement === frame;
    spendInText(target);
  });
  // After the click that follows: it may open a dialog for files, for which the browser wants an unused press.
  listen("pointerup", () => isBack && setTimeout(spendPress));
  listen("keydown", ({ key, ctrlKey, metaKey, target }) => {
    isTabbing = key === "Tab";
    comeBack();
    if (key.length === 1 && !ctrlKey && !metaKey) spendInText(target);
  });
  listen("focusin", ({ target }) => {
    isTabbing = false;
    holder = target as Element;
  });
  listen("blur", ({ target }) => {
    // While the focus moves, nobody can move it.
    if (target === window) setTimeout(judge, navigator.userActivation.isActive ? pressDelayMs : 0);
  });
  return {
    pressed: () => {
      holder = frame;
    },
    stop: () => {
      ending.abort();
      judges.delete(frame);
      if (isStolen()) giveBack();
    },
  };
}

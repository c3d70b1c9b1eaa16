import { createListeners } from "~/pages/base/listeners.ts";
import { tellOfLostFocus, partsAround } from "~/pages/ui/focus/lost-focus.ts";
import { spendPress } from "../frame/spend-press.ts";

const textFields = "input:not([type=file], [type=color]), textarea, [contenteditable]";

/** A press in the page may be heard of only after the focus has gone there. */
const pressDelayMs = 250;

/** The focus may still be on its way to a page for so long. */
const mostTravelMs = 1000;

/**
 * A page may want its first field to be ready. One that goes on is after what the person types, also when the browser
 * lets it act only once a second.
 */
const mostThefts = 3;
const theftsWithinMs = 5000;

interface OpenPage {
  readonly onStubborn: () => void;
  /** How often it took the focus in a row, and when it last did. */
  readonly thefts: number;
  readonly lastTheft: number;
}

/** By their frames. The window hears of the first page that takes the focus, and not of the next that takes it there. */
const pages = new Map<Element | null, OpenPage>();

/** What has the focus by right: something in the app, or the page that the person has gone into. */
let holder: Element | null = null;
/** Wherever Tab leads is right. */
let isTabbing = false;
/** The last press in the app brought the person back from a page. */
let isBack = false;
/** Ends once no page is open. */
let listening: AbortController;
const moves = createListeners();

/** Calls the function whenever the focus may have gone into an open page or out of it. Gives what ends this. */
export const onFocusMoved = moves.add;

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
  if (!pages.has(document.activeElement)) holder = document.activeElement;
  if (pages.size === 0) followPerson();
  pages.set(frame, { onStubborn, thefts: 0, lastTheft: -Infinity });
  return {
    pressed: () => {
      holder = frame;
      // The window doesn't hear of a way from one page into another.
      moves.tell();
    },
    stop: () => {
      if (document.activeElement === frame) {
        const around = partsAround(frame);
        if (isStolen()) giveBack();
        else queueMicrotask(() => tellOfLostFocus(around));
      }
      pages.delete(frame);
      if (pages.size > 0) return;
      listening.abort();
      holder = null;
    },
  };
}

function followPerson(): void {
  listening = new AbortController();
  const { signal } = listening;
  const listen = <Type extends keyof WindowEventMap>(
    type: Type,
    listener: (event: WindowEventMap[Type]) => void,
  ): void => window.addEventListener(type, listener, { capture: true, signal });

  listen("pointerdown", ({ target }) => {
    isBack = pages.has(document.activeElement);
    isTabbing = false;
    comeBack();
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
  listen("focus", moves.tell);
  listen("blur", ({ target }) => {
    moves.tell();
    if (target !== window) return;
    // While the focus moves, nobody can move it.
    setTimeout(judge, navigator.userActivation.isActive ? pressDelayMs : 0, performance.now());
  });
}

/** Who presses or types in the app isn't in a page any more. */
function comeBack(): void {
  if (pages.has(holder)) holder = null;
}

/** For some seconds, the browser lets a pressed page take the focus. Typing needs no press of its own. */
function spendInText(target: EventTarget | null): void {
  if (target instanceof Element && target.closest(textFields)) spendPress();
}

function judge(lostAt: number): void {
  const now = performance.now();
  if (!document.hasFocus()) {
    // Whoever has left the window needs no keeper.
    if (now - lostAt < mostTravelMs) setTimeout(judge, pressDelayMs, lostAt);
    return;
  }
  const frame = document.activeElement;
  const page = pages.get(frame);
  if (!page || !isStolen()) return;
  giveBack();
  const thefts = now - page.lastTheft < theftsWithinMs ? page.thefts + 1 : 1;
  pages.set(frame, { ...page, thefts, lastTheft: now });
  if (thefts > mostThefts) page.onStubborn();
}

function isStolen(): boolean {
  return !isTabbing && document.activeElement !== holder;
}

function giveBack(): void {
  if (holder instanceof HTMLElement && holder.isConnected && holder !== document.body)
    holder.focus({ preventScroll: true });
  else window.focus();
}

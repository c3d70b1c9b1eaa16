import { useEffect, useLayoutEffect, useRef, type RefObject } from "react";
import { shortcutCommands, type ShortcutId, type ShortcutScope } from "~/packages/agreed/shortcuts.ts";
import { simulatorFlag } from "../simulator-flag.ts";
import { useLatest } from "../use-latest.ts";
import { currentShortcutTable, currentSurface, shortcutVersion } from "./bindings.ts";
import { comboFromEvent } from "./combos.ts";
import { keysFor, shortcutIds } from "./conflicts.ts";

/** Takes every press of its command, or only those for which `when` says yes. */
type ShortcutHandler =
  | ((event: KeyboardEvent, combo: string) => void)
  | {
      readonly when: (event: KeyboardEvent, combo: string) => boolean;
      readonly run: (event: KeyboardEvent, combo: string) => void;
    };
export type ShortcutHandlers = Readonly<Partial<Record<ShortcutId, ShortcutHandler>>>;

type MenuCallback = (() => void) | undefined;

interface Registration {
  readonly scope: ShortcutScope;
  /** The part of the page that the handlers belong to, if they don't belong to all of it. */
  readonly element: RefObject<Element | null> | undefined;
  /** What the latest render said. */
  readonly live: { handlers: ShortcutHandlers; layer: boolean };
  readonly hover: boolean;
  readonly held: boolean;
}

const textFieldSelector =
  'textarea, select, [contenteditable]:not([contenteditable="false"]), ' +
  'input:not([type="range"], [type="checkbox"], [type="radio"], [type="button"], [type="submit"], [type="reset"], [type="color"], [type="file"])';
/** A key that writes something, which people may have given to any command. */
const characterCombo = /^(?:Shift\+)?(?:.|Space)$/u;
/** One that fades away has the focus a moment longer, and no use for it. */
const dialogSelector =
  ':is([role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"]):not([data-closed])';
const interactiveSelector =
  "button, a[href], summary, input, " +
  ["button", "link", "menuitem", "option", "tab", "checkbox", "switch", "radio"]
    .map((role) => `[role="${role}"]`)
    .join(", ");

/** In the order they were made: the newest is last. */
const registrations: Registration[] = [];
const menuCallbacks: { readonly id: string; readonly live: { readonly current: MenuCallback } }[] = [];
/** An item of the menu alone, chosen before anything on screen answers it: the window's frame comes after its page. */
let unanswered = "";
let keydownCommands: { readonly version: number; readonly ids: ReadonlyMap<string, readonly ShortcutId[]> };
let pointer: { readonly x: number; readonly y: number } | undefined;

/**
 * Handles commands of one region for as long as the component is shown: while focus is inside `element`, or
 * everywhere without one. A `layer` (a popup that owns the keyboard) doesn't ask where focus is, and `hover`
 * asks for the pointer instead.
 */
export function useShortcuts(
  scope: ShortcutScope,
  element: RefObject<Element | null> | undefined,
  handlers: ShortcutHandlers,
  { layer = false, hover = false }: { readonly layer?: boolean; readonly hover?: boolean } = {},
): void {
  const live = useRef({ handlers, layer });
  useLayoutEffect(() => {
    live.current.handlers = handlers;
    live.current.layer = layer;
  });
  useEffect(
    () => register({ scope, element, live: live.current, hover, held: false }),
    [scope, element, hover],
  );
}

/** Lets Escape call something off, before anything else hears it: a drag in progress. */
export function pushCancelHandler(cancel: () => void): () => void {
  const live = { handlers: { "app.cancel": cancel }, layer: true };
  return register({ scope: "app", element: undefined, live, hover: false, held: true });
}

/**
 * Answers an item of the application menu. The newest answer to an item counts. Without a callback it isn't known yet what
 * to do, and the command waits.
 */
export function useMenuCommand(id: string, callback: MenuCallback): void {
  const live = useLatest(callback);
  const isKnown = callback !== undefined;
  useEffect(() => {
    if (!isKnown) return undefined;
    const own = { id, live };
    menuCallbacks.push(own);
    if (unanswered === id) {
      unanswered = "";
      live.current?.();
    }
    return () => void menuCallbacks.splice(menuCallbacks.indexOf(own), 1);
  }, [id, live, isKnown]);
}

/** Runs an item of the application menu. Answers whether anything did. */
export function runMenuCommand(id: string): boolean {
  if (isWindowCovered()) return false;
  unanswered = "";
  const callback = menuCallbacks.findLast((own) => own.id === id);
  if (callback) {
    callback.live.current?.();
    return true;
  }
  if (!Object.hasOwn(shortcutCommands, id)) {
    unanswered = id;
    return false;
  }
  const command = shortcutCommands[id as ShortcutId];
  if (!("menu" in command)) return false;
  const [combo = ""] = keysFor(command, currentSurface);
  const event = new KeyboardEvent("keydown");
  return registrations
    .toReversed()
    .some(
      ({ scope, live }) =>
        scope === command.scope && tryHandler(live.handlers[id as ShortcutId], event, combo),
    );
}

/** Runs the first of some commands that is there where the mouse was pressed: those of the innermost region come first. */
export function runCommandAt(target: Element, ids: readonly ShortcutId[]): void {
  const event = new KeyboardEvent("keydown");
  const newest = registrations.toReversed();
  const around = innermostFirst(newest.filter((one) => isAround(one, target)));
  [...around, ...newest.filter(({ element }) => !element)].some(({ scope, live }) =>
    ids.some((id) => scope === shortcutCommands[id].scope && tryHandler(live.handlers[id], event, "")),
  );
}

/** Runs the command of a key press that a screen has heard itself, from an embedded editor or frame. */
export function dispatchShortcut(event: KeyboardEvent): boolean {
  if (isComposition(event)) return false;
  return dispatch(event, event.target instanceof Element ? event.target : document.body);
}

/** Whether keys pressed here belong to a text field, or to an open dialog or menu. */
export function isFieldOrDialog(element: Element): boolean {
  return element.closest(textFieldSelector) !== null || element.closest(dialogSelector) !== null;
}

/** Whether the person writes somewhere, or is in a dialog: what happens by itself then leaves the focus there. */
export function isFocusInUse(): boolean {
  const focused = document.activeElement ?? document.body;
  // A page in a frame keeps to itself what has the focus in it.
  return focused.matches("iframe") || isFieldOrDialog(focused);
}

function register(registration: Registration): () => void {
  registrations.push(registration);
  listen();
  return () => {
    registrations.splice(registrations.indexOf(registration), 1);
    listen();
  };
}

/** Listens to the window only for what the present registrations need. */
function listen(): void {
  // Adding a listener that is there already changes nothing.
  if (registrations.length > 0) window.addEventListener("keydown", onKeyDown);
  else window.removeEventListener("keydown", onKeyDown);
  if (registrations.some(({ hover }) => hover)) {
    window.addEventListener("pointermove", onPointerMove, { passive: true });
    document.documentElement.addEventListener("pointerleave", forgetPointer);
  } else {
    window.removeEventListener("pointermove", onPointerMove);
    document.documentElement.removeEventListener("pointerleave", forgetPointer);
    forgetPointer();
  }
}

function onKeyDown(event: KeyboardEvent): void {
  // A disabled button that can be reached turns down every key, but uses none.
  const isUnused =
    !event.defaultPrevented || (event.target as Element).matches('button[aria-disabled="true"]');
  if (isUnused && dispatchShortcut(event)) event.preventDefault();
}

function onPointerMove({ clientX, clientY }: PointerEvent): void {
  pointer = { x: clientX, y: clientY };
}

function forgetPointer(): void {
  pointer = undefined;
}

function isComposition(event: KeyboardEvent): boolean {
  // Some input methods announce themselves by the key code alone.
  return event.isComposing || event.keyCode === 229;
}

/** Gives the press to the best-placed registration that has a command on this key. */
function dispatch(event: KeyboardEvent, target: Element): boolean {
  const combo = comboFromEvent(event);
  if (isWindowCovered()) return false;
  const newest = registrations.toReversed();
  const held = newest.filter((one) => one.held);
  // Escape ends a drag whatever modifiers are held, since some drags need one.
  if (event.key === "Escape" && held[0]) return tryHandler(held[0].live.handlers["app.cancel"], event, combo);
  const ids = commandsOn(combo);
  if (ids.length === 0 || (characterCombo.test(combo) && target.closest(textFieldSelector))) return false;
  const focused = innermostFirst(newest.filter((one) => !one.held && !one.hover && isAround(one, target)));
  const table = currentShortcutTable();
  // Commands for developers also work while a dialog is open.
  const isForPeople = ids.some((id) => !table[id].debug);
  if (isForPeople && held.length === 0 && focused.length === 0 && target.closest(dialogSelector))
    return false;

  const under = pointer && document.elementFromPoint(pointer.x, pointer.y);
  const pointed = innermostFirst(newest.filter((one) => !one.held && one.hover && isAround(one, under)));
  const placed = new Set([...held, ...focused, ...pointed]);
  const rest = newest.filter((one) => !placed.has(one) && !one.hover);
  const order = [
    ...placed,
    ...rest.filter(({ live }) => live.layer),
    ...rest.filter(({ live, element }) => !live.layer && !element),
  ];
  const isTyping = isTypingTarget(target, combo);
  return order.some(({ scope, live }) =>
    ids.some(
      (id) =>
        table[id].scope === scope &&
        (!isTyping || table[id].inInput) &&
        tryHandler(live.handlers[id], event, combo),
    ),
  );
}

/** Only what covers the whole window is a dialog of the browser's own. It stands in the body itself. */
function isWindowCovered(): boolean {
  return [...document.body.children].some((element) => element.matches("dialog[open]"));
}

/** Keys that people hold to go on and on. */
const steppingKeys = /(?:Arrow(?:Left|Right|Up|Down)|Page(?:Up|Down)|Tab|[-+=_,.[\]])$/;

function tryHandler(handler: ShortcutHandler | undefined, event: KeyboardEvent, combo: string): boolean {
  if (!handler) return false;
  if (typeof handler !== "function" && !handler.when(event, combo)) return false;
  // Whatever else is held a moment too long would open and close, or play and pause, again and again.
  if (event.repeat && !steppingKeys.test(combo)) return true;
  if (typeof handler === "function") handler(event, combo);
  else handler.run(event, combo);
  return true;
}

/** The commands of each key, so that a press without one costs a single look-up. */
function commandsOn(combo: string): readonly ShortcutId[] {
  const version = shortcutVersion();
  if (keydownCommands?.version !== version) {
    const table = currentShortcutTable();
    const ids = new Map<string, ShortcutId[]>();
    for (const id of shortcutIds) {
      if (table[id].menu || (table[id].debug && !simulatorFlag())) continue;
      for (const key of keysFor(table[id], currentSurface)) ids.set(key, [...(ids.get(key) ?? []), id]);
    }
    keydownCommands = { version, ids };
  }
  return keydownCommands.ids.get(combo) ?? [];
}

/** Whether the focused control has its own use for the key. */
function isTypingTarget(target: Element, combo: string): boolean {
  if (target.closest(textFieldSelector)) return true;
  if (combo === "Space" || combo === "Enter") return target.closest(interactiveSelector) !== null;
  return (
    /^(?:Shift\+)?(?:Arrow(?:Left|Right|Up|Down)|Home|End|PageUp|PageDown)$/.test(combo) &&
    target.closest('input[type="range"]') !== null
  );
}

function isAround({ element }: Registration, target: Element | null | undefined): boolean {
  return (target && element?.current?.contains(target)) ?? false;
}

/** An element lies deeper than those that contain it; equals keep their order. */
function innermostFirst(list: readonly Registration[]): readonly Registration[] {
  const depthOf = ({ element }: Registration) => {
    let depth = 0;
    for (let at = element?.current; at; at = at.parentElement) depth += 1;
    return depth;
  };
  return list.toSorted((one, other) => depthOf(other) - depthOf(one));
}

/*
 * Keeps one shared flag that turns true once the modifier has been down for 400 ms with no other
 * key pressed meanwhile. The first subscriber attaches the window listeners and the last one
 * removes them.
 */
import { useSyncExternalStore } from "react";
import { currentSurface } from "./bindings.ts";

const holdMs = 400;
const modifier = currentSurface.mac ? "Meta" : "Control";
const listeners = new Set<() => void>();
let isHeld = false;
let timer: ReturnType<typeof setTimeout> | undefined;

/** Whether the person is holding the platform's modifier, and may be looking for the numbers to press. */
export function useModifierHeld(): boolean {
  return useSyncExternalStore(
    subscribe,
    () => isHeld,
    () => false,
  );
}

function subscribe(listener: () => void): () => void {
  if (listeners.size === 0) {
    window.addEventListener("keydown", onKeyDown);
    window.addEventListener("keyup", onKeyUp);
    // A key released while another window has the focus sends no keyup here.
    window.addEventListener("blur", letGo);
  }
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
    if (listeners.size > 0) return;
    // Resets the flag for the next subscriber, since no keyup will be heard from now on.
    letGo();
    window.removeEventListener("keydown", onKeyDown);
    window.removeEventListener("keyup", onKeyUp);
    window.removeEventListener("blur", letGo);
  };
}

function onKeyDown({ key, repeat }: KeyboardEvent): void {
  // Another key stops a pending timer, but a flag that is already true stays so until release.
  if (key !== modifier) clearTimeout(timer);
  else if (!repeat) {
    clearTimeout(timer);
    timer = setTimeout(() => setHeld(true), holdMs);
  }
}

function onKeyUp({ key }: KeyboardEvent): void {
  if (key === modifier) letGo();
}

function letGo(): void {
  clearTimeout(timer);
  setHeld(false);
}

function setHeld(next: boolean): void {
  if (next === isHeld) return;
  isHeld = next;
  for (const listener of listeners) listener();
}

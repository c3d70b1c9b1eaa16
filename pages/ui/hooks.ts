import { type RefObject, useCallback, useEffect, useState, useSyncExternalStore } from "react";
import { readStored, writeStored } from "~/pages/base/storage.ts";

/** A flag that is on for a moment after each trigger: a "Copied" tick, a short highlight. */
export function useFlash(durationMs = 1500): readonly [flag: boolean, trigger: () => void] {
  const [isOn, setOn] = useState(false);
  useEffect(() => {
    if (!isOn) return undefined;
    const timer = setTimeout(() => setOn(false), durationMs);
    return () => clearTimeout(timer);
  }, [isOn, durationMs]);
  return [isOn, useCallback(() => setOn(true), [])];
}

/** Copies a text, and tells so for a moment. When the clipboard refuses, nothing changes. */
export function useCopy(copiedMs?: number): readonly [isCopied: boolean, copy: (text: string) => void] {
  const [isCopied, flash] = useFlash(copiedMs);
  return [isCopied, (text) => void navigator.clipboard.writeText(text).then(flash, () => undefined)];
}

/** One value per key for the whole page, so that every component that shows a flag agrees at once. */
const flags = new Map<string, boolean>();
const flagListeners = new Map<string, Set<() => void>>();

/** An on/off choice that the device remembers. The first reader of a key decides its default. */
export function usePersistedFlag(
  key: string,
  fallback = false,
): readonly [value: boolean, set: (value: boolean) => void] {
  const subscribe = useCallback((listener: () => void) => listenToFlag(key, listener), [key]);
  const value = useSyncExternalStore(
    subscribe,
    () => readFlag(key, fallback),
    () => false,
  );
  return [value, useCallback((next: boolean) => setFlag(key, next), [key])];
}

/** Follows a CSS media query. The fallback holds where no window exists. */
export function useMediaQuery(query: string, fallback = false): boolean {
  const subscribe = useCallback(
    (listener: () => void) => {
      const media = window.matchMedia(query);
      media.addEventListener("change", listener);
      return () => media.removeEventListener("change", listener);
    },
    [query],
  );
  return useSyncExternalStore(
    subscribe,
    () => window.matchMedia(query).matches,
    () => fallback,
  );
}

/** There is no room for a panel beside a chat. */
export function useNarrowLayout(): boolean {
  return useMediaQuery("(max-width: 980px)");
}

/** The value once it has stayed the same for so long. Before that it is the first value, unless another is given. */
export function useDebouncedValue<Value>(value: Value, delayMs: number, first: Value = value): Value {
  const [settled, setSettled] = useState(first);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), delayMs);
    return () => clearTimeout(timer);
  }, [value, delayMs]);
  return settled;
}

/** How far from where they can be seen elements count as near. */
const nearMargin = { scrollMargin: "200px" };

/** Turns true once an element comes near to where it can be seen, and stays so. */
export function useVisibleOnce(element: RefObject<Element | null>): boolean {
  const [isSeen, setSeen] = useState(false);
  useEffect(() => {
    if (!element.current || isSeen) return undefined;
    const sight = new IntersectionObserver(
      (entries) => setSeen(entries.some(({ isIntersecting }) => isIntersecting)),
      nearMargin,
    );
    sight.observe(element.current);
    return () => sight.disconnect();
  }, [element, isSeen]);
  return isSeen;
}

/** Whether an element is in view, or close to it. */
export function useIsNear(element: RefObject<Element | null>): boolean {
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    const sight = new IntersectionObserver((entries) => setNear(entries.at(-1)!.isIntersecting), nearMargin);
    if (element.current) sight.observe(element.current);
    return () => sight.disconnect();
  }, [element]);
  return isNear;
}

function readFlag(key: string, fallback: boolean): boolean {
  const known = flags.get(key);
  if (known !== undefined) return known;
  const stored = readStored("local", key);
  const value = stored === undefined ? fallback : stored === "on";
  flags.set(key, value);
  return value;
}

function setFlag(key: string, value: boolean): void {
  flags.set(key, value);
  writeStored("local", key, value ? "on" : "off");
  for (const listener of flagListeners.get(key) ?? []) listener();
}

function listenToFlag(key: string, listener: () => void): () => void {
  const listeners = flagListeners.get(key) ?? new Set();
  flagListeners.set(key, listeners.add(listener));
  return () => listeners.delete(listener);
}

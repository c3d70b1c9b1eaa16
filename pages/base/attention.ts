const awayAfterMs = 60_000;

const listeners = new Set<() => void>();
let isHere = false;
let timer: ReturnType<typeof setTimeout> | undefined;
let watching: AbortController | undefined;

/** Whether somebody uses this window: it is in front, and they have moved or pressed something within the last minute. */
export function hasAttention(): boolean {
  return isHere;
}

/** Hears when somebody turns to this window or away from it. Gives what ends the listening. */
export function followAttention(listener: () => void): () => void {
  listeners.add(listener);
  if (!watching) watch();
  return () => {
    listeners.delete(listener);
    if (listeners.size > 0) return;
    watching?.abort();
    watching = undefined;
    clearTimeout(timer);
  };
}

function watch(): void {
  watching = new AbortController();
  const options = { signal: watching.signal, capture: true, passive: true };
  for (const name of ["focus", "pointermove", "pointerdown", "keydown", "wheel"])
    window.addEventListener(name, look, options);
  window.addEventListener("blur", (event) => event.target === window && set(false), options);
  document.addEventListener("visibilitychange", look, options);
  look();
}

function look(): void {
  clearTimeout(timer);
  timer = setTimeout(() => set(false), awayAfterMs);
  set(document.hasFocus() && document.visibilityState === "visible");
}

function set(next: boolean): void {
  if (next === isHere) return;
  isHere = next;
  for (const listener of listeners) listener();
}

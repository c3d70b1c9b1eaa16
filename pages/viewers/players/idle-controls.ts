const signsOfLife = ["pointermove", "pointerdown", "keydown"];

/** Marks an element as idle while nobody has moved on an area or pressed anything there for so long. */
export function followIdle(
  area: HTMLElement,
  marked: HTMLElement,
  idleMs: number,
): { readonly wake: () => void; readonly stop: () => void } {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wake = (): void => {
    marked.removeAttribute("data-idle");
    clearTimeout(timer);
    timer = setTimeout(() => marked.toggleAttribute("data-idle", true), idleMs);
  };
  for (const sign of signsOfLife) area.addEventListener(sign, wake, { passive: true });
  wake();
  return {
    wake,
    stop() {
      clearTimeout(timer);
      marked.removeAttribute("data-idle");
      for (const sign of signsOfLife) area.removeEventListener(sign, wake);
    },
  };
}

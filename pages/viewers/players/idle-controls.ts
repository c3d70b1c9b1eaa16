/** Marks an element as idle while nobody has moved or pressed on an area for so long. */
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
  area.addEventListener("pointermove", wake, { passive: true });
  area.addEventListener("pointerdown", wake, { passive: true });
  wake();
  return {
    wake,
    stop() {
      clearTimeout(timer);
      marked.removeAttribute("data-idle");
      area.removeEventListener("pointermove", wake);
      area.removeEventListener("pointerdown", wake);
    },
  };
}

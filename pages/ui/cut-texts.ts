/** Whoever points at a text that doesn't fit its place reads it in full. */
export function tellCutTexts(): () => void {
  let told: HTMLElement | undefined;
  const point = ({ target }: PointerEvent): void => {
    const text = wholeText(target);
    if (text === told) return;
    told?.removeAttribute("title");
    told = undefined;
    const cut = text?.matches(".truncate") ? text : text?.querySelector(".truncate");
    if (!text || !cut || cut.scrollWidth <= cut.clientWidth || text.closest("[title]")) return;
    text.title = (text.matches("bdi") ? text.lastElementChild! : text).textContent;
    told = text;
  };
  document.addEventListener("pointerover", point, { passive: true });
  return () => document.removeEventListener("pointerover", point);
}

/** A file's name is cut in its middle: its parts stand in one element, and after them the whole name. */
function wholeText(target: EventTarget | null): HTMLElement | undefined {
  if (!(target instanceof Element)) return undefined;
  return target.closest("bdi") ?? target.closest<HTMLElement>(".truncate") ?? undefined;
}

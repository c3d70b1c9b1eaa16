const settleMs = 150;

/** Keeps a chat's toasts clear of the pills that float above the composer, by the variable "--lift". */
export function keepToastsLifted(anchor: HTMLElement): () => void {
  const parent = anchor.parentElement;
  if (!parent) return () => {};
  let lift = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let watched: readonly HTMLElement[] = [];

  const apply = (next: number) => {
    if (next === lift) return;
    lift = next;
    anchor.style.setProperty("--lift", `${next}px`);
  };
  // Down only after a wait, so that a pill replaced by another doesn't make the toasts dip.
  const measure = () => {
    clearTimeout(timer);
    const next = Math.max(0, ...watched.map((element) => heightAbove(element, parent)));
    if (next >= lift) apply(next);
    else timer = setTimeout(apply, settleMs, next);
  };
  const sizes = new ResizeObserver(measure);
  const collect = () => {
    sizes.disconnect();
    watched = floatingBeside(anchor, parent);
    for (const element of watched) sizes.observe(element);
    measure();
  };
  const children = new MutationObserver(collect);
  const watchChildren = () => {
    children.disconnect();
    children.observe(parent, { childList: true });
    for (const child of parent.children)
      children.observe(child, { childList: true, attributes: true, attributeFilter: ["class", "hidden"] });
  };
  const changes = new MutationObserver(watchChildren);
  changes.observe(parent, { childList: true });
  watchChildren();
  collect();
  return () => {
    clearTimeout(timer);
    sizes.disconnect();
    children.disconnect();
    changes.disconnect();
  };
}

function floatingBeside(anchor: HTMLElement, parent: HTMLElement): readonly HTMLElement[] {
  return [...parent.children]
    .flatMap((child) => (isHolder(child) ? [...child.children] : [child]))
    .filter(
      (child): child is HTMLElement =>
        child instanceof HTMLElement && child !== anchor && getComputedStyle(child).position === "absolute",
    );
}

/** It only holds what floats, and has no height of its own. */
function isHolder(element: Element): boolean {
  return element.matches("[data-notices]") || getComputedStyle(element).display === "contents";
}

function heightAbove(element: HTMLElement, parent: HTMLElement): number {
  let top = 0;
  let place: Element | null = element;
  for (; place instanceof HTMLElement && place !== parent; place = place.offsetParent) top += place.offsetTop;
  return place === parent ? -top : 0;
}

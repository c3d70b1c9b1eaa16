const clearancePx = 16;

/** The notices that float over the end of a conversation, above the composer or beside it. */
const overlaySelector = [":scope", ":scope > form", ":scope > [data-notices]"]
  .flatMap((place) => [`${place} > output`, `${place} > button`])
  .join();

/** Other toasts go before anybody could miss what they cover. */
const lastingToastSelector = ":scope > [data-toasts] [data-stays]";
const toastGapPx = 8;

/** How much of a conversation's end the notices above its input area cover. */
export function coveredHeight(input: HTMLElement): number {
  const top = input.getBoundingClientRect().top;
  const heights = overlaysOf(input).map((overlay) => top - overlay.getBoundingClientRect().top + clearancePx);
  return Math.max(0, ...heights);
}

/** How much more the toasts cover that stay. They stand above the notices, and above a question. */
export function toastHeight(input: HTMLElement): number {
  return Math.max(0, ...lastingToastsOf(input).map(({ offsetHeight }) => offsetHeight + toastGapPx));
}

/** Tells when a notice comes, goes or changes its size. Returns the function that stops it. */
export function watchOverlays(input: HTMLElement, listener: () => void): () => void {
  const sizes = new ResizeObserver(listener);
  const collect = () => {
    sizes.disconnect();
    for (const place of input.querySelectorAll(":scope > form, :scope > [data-notices]"))
      changes.observe(place, { childList: true });
    for (const place of input.querySelectorAll(":scope > [data-toasts]"))
      changes.observe(place, { childList: true, subtree: true });
    for (const overlay of [...overlaysOf(input), ...lastingToastsOf(input)]) sizes.observe(overlay);
    listener();
  };
  const changes = new MutationObserver(collect);
  changes.observe(input, { childList: true });
  collect();
  return () => {
    sizes.disconnect();
    changes.disconnect();
  };
}

function overlaysOf(input: HTMLElement): readonly Element[] {
  return [...input.querySelectorAll(overlaySelector)];
}

function lastingToastsOf(input: HTMLElement): readonly HTMLElement[] {
  return [...input.querySelectorAll<HTMLElement>(lastingToastSelector)];
}

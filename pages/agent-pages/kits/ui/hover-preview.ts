const graceMs = 200;
const hovered = new WeakSet<HTMLVideoElement>();

/** Plays the video of a tile while the pointer is over it, or over the card or option that holds it. */
export function listenForPreviews(): void {
  document.addEventListener("pointerover", ({ target }) => {
    const video = previewIn(hostAt(target));
    if (!video || hovered.has(video)) return;
    hovered.add(video);
    video.play().then(
      () => video.toggleAttribute("data-playing", hovered.has(video)),
      // A browser that doesn't want to play leaves the poster.
      () => {},
    );
  });
  document.addEventListener("pointerout", ({ target, relatedTarget }) => {
    const host = hostAt(target);
    const video = previewIn(host);
    if (!host || !video || (relatedTarget instanceof Node && host.contains(relatedTarget))) return;
    hovered.delete(video);
    video.toggleAttribute("data-playing", false);
    setTimeout(() => {
      if (!hovered.has(video)) video.pause();
    }, graceMs);
  });
}

function hostAt(target: EventTarget | null): Element | null {
  return target instanceof Element ? target.closest(".zk-tile, .zk-card[data-pressable], .zk-option") : null;
}

function previewIn(host: Element | null): HTMLVideoElement | null {
  const tile = host?.matches(".zk-tile") ? host : host?.querySelector(".zk-tile");
  return tile?.querySelector<HTMLVideoElement>(":scope > video[data-hover]") ?? null;
}

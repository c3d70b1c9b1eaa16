/** Keeps a page on the part of the screen that an on-screen keyboard leaves. Gives the way to stop. */
export function fitToVisualViewport(root: HTMLElement): (() => void) | undefined {
  const viewport = window.visualViewport;
  if (!viewport) return undefined;
  const measure = () => {
    const { height, scale, offsetTop } = viewport;
    root.style.setProperty("--seen", `${height * scale}px`);
    root.style.setProperty("--seen-top", `${scale === 1 ? offsetTop : 0}px`);
  };
  const listening = new AbortController();
  const { signal } = listening;
  viewport.addEventListener("scroll", measure, { signal });
  viewport.addEventListener(
    "resize",
    () => {
      measure();
      const focused = document.activeElement;
      if (focused && root.contains(focused)) focused.scrollIntoView({ block: "nearest" });
    },
    { signal },
  );
  measure();
  return () => listening.abort();
}

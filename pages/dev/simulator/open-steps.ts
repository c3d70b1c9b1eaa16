/** Unfolds the steps of a reply as soon as they are there. */
export function openSteps(): void {
  const watcher = new MutationObserver(() => {
    const fold = document.querySelector<HTMLElement>('[data-row^="t-"][aria-expanded="false"]');
    if (!fold) return;
    watcher.disconnect();
    fold.click();
  });
  watcher.observe(document, { childList: true, subtree: true });
}

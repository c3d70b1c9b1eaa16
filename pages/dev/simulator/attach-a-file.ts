/** Attaches a file to the next message as soon as there is a place for it. */
export function attachAFile(): void {
  const watcher = new MutationObserver(() => {
    const input = document.querySelector<HTMLInputElement>('main input[type="file"]');
    if (!input) return;
    watcher.disconnect();
    const transfer = new DataTransfer();
    transfer.items.add(new File(["A take of the second morning"], "Second morning.mov"));
    input.files = transfer.files;
    input.dispatchEvent(new Event("change", { bubbles: true }));
  });
  watcher.observe(document, { childList: true, subtree: true });
}

/** Attaches a file to the next message as soon as the composer takes any. */
export function attachAFile(): void {
  const watcher = new MutationObserver(() => {
    const button = document.querySelector(
      'button[aria-label="Attach files"]:not(:disabled, [data-disabled])',
    );
    const picker = button?.parentElement?.querySelector<HTMLInputElement>('input[type="file"]');
    if (!picker) return;
    watcher.disconnect();
    const transfer = new DataTransfer();
    transfer.items.add(new File(["A take of the second morning"], "Second morning.mov"));
    picker.files = transfer.files;
    picker.dispatchEvent(new Event("change", { bubbles: true }));
  });
  watcher.observe(document, { childList: true, subtree: true, attributes: true });
}

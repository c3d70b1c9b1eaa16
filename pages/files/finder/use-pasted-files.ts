import { type RefObject, useEffect, useEffectEvent } from "react";
import { dataTransferEntries } from "~/pages/base/drag-types.ts";
import { isFieldOrDialog } from "~/pages/base/shortcuts/dispatch.ts";

/** Files that are pasted anywhere on the page are for the view on screen, unless a field takes them. */
export function usePastedFiles(
  view: RefObject<HTMLElement | null>,
  onPaste: (items: ReturnType<typeof dataTransferEntries>) => void,
): void {
  const paste = useEffectEvent((event: ClipboardEvent) => {
    const { target, clipboardData } = event;
    if (event.defaultPrevented || !clipboardData?.types.includes("Files")) return;
    if ((target instanceof Element && isFieldOrDialog(target)) || !view.current?.checkVisibility()) return;
    event.preventDefault();
    onPaste(dataTransferEntries(clipboardData));
  });
  useEffect(() => {
    const listen = (event: ClipboardEvent): void => paste(event);
    window.addEventListener("paste", listen);
    return () => window.removeEventListener("paste", listen);
  }, []);
}

import { type RefObject, useLayoutEffect, useRef } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";

const itemButtons = ".library-results :is(button[data-index], [data-index] button)";

/** Keeps the keys in the Finder: an opened folder takes away the item that had the focus. */
export function useFinderFocus(root: RefObject<HTMLElement | null>, folder: string): void {
  const last = useRef<string>(undefined);
  useLayoutEffect(() => {
    if (last.current === folder) return;
    last.current = folder;
    if (document.activeElement === document.body) root.current?.focus({ preventScroll: true });
  }, [root, folder]);

  // From the Finder itself, any arrow leads to what is selected, or to the first item.
  const nextItem = () =>
    document.activeElement === root.current
      ? (root.current?.querySelector<HTMLElement>(`${itemButtons}[aria-pressed="true"]`) ??
        root.current?.querySelector<HTMLElement>(itemButtons))
      : undefined;
  const enter = {
    when: () => Boolean(nextItem()),
    run() {
      const item = nextItem();
      item?.focus();
      item?.click();
    },
  };
  useShortcuts("library", root, {
    "library.left": enter,
    "library.right": enter,
    "library.up": enter,
    "library.down": enter,
  });
}

import { type RefObject, useLayoutEffect, useRef } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import type { Finder } from "./finder-context.ts";
import { indexAt } from "./item-attributes.ts";

const itemButtons = ".library-results :is(button[data-index], [data-index] button)";

/** Keeps the keys in the Finder: an opened folder takes away the item that had the focus. */
export function useFinderFocus(root: RefObject<HTMLElement | null>, { state, items, press }: Finder): void {
  const folder = `${state.repositoryId}:${state.folder}`;
  const last = useRef<string>(undefined);
  useLayoutEffect(() => {
    if (last.current === folder) return;
    last.current = folder;
    if (document.activeElement === document.body) root.current?.focus({ preventScroll: true });
  }, [root, folder]);

  // From the Finder itself, any arrow leads to what is selected, or to the first item.
  const nextItem = (): HTMLElement | null | undefined =>
    document.activeElement === root.current || document.activeElement?.matches(".library-results")
      ? (root.current?.querySelector<HTMLElement>(`${itemButtons}[aria-pressed="true"]`) ??
        root.current?.querySelector<HTMLElement>(itemButtons))
      : undefined;
  const enter = {
    when: () => Boolean(nextItem()),
    run() {
      const button = nextItem();
      const item = items[indexAt(button) ?? -1];
      button?.focus();
      if (item) press(item, { shiftKey: false, metaKey: false, ctrlKey: false, key: true });
    },
  };
  useShortcuts("library", root, {
    "library.left": enter,
    "library.right": enter,
    "library.up": enter,
    "library.down": enter,
  });
}

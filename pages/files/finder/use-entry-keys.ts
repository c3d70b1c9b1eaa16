import type { RefObject } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import type { Finder } from "./finder-context.ts";
import { indexAt } from "./item-attributes.ts";

const itemButtons = ".library-results :is(button[data-index], [data-index] button)";

/** Leads from the Finder itself into its files: any arrow goes to what is selected, or to the first item. */
export function useEntryKeys(root: RefObject<HTMLElement | null>, { items, press }: Finder): void {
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

import type { RefObject } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import type { Finder } from "./finder-context.ts";
import { focusRow, indexAt, rowsOf } from "./item-attributes.ts";

const listSelector = ".library-results";

/** Leads from the Finder itself into its files: any arrow goes to what is selected, or to the first item. */
export function useEntryKeys(root: RefObject<HTMLElement | null>, { items, press, state }: Finder): void {
  const nextRow = (): HTMLElement | undefined => {
    const { activeElement } = document;
    const list = root.current?.querySelector<HTMLElement>(listSelector);
    if (!list || (activeElement !== root.current && activeElement !== list)) return undefined;
    const rows = rowsOf(list);
    return rows.find((row) => state.selection.ids.has(items[indexAt(row)!]?.id ?? "")) ?? rows[0];
  };
  const enter = {
    when: () => nextRow() !== undefined,
    run() {
      const row = nextRow()!;
      const item = items[indexAt(row)!];
      focusRow(row);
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

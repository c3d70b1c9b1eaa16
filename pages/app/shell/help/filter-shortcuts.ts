import { comboSearchText } from "~/pages/base/shortcuts/combos.ts";
import type { ListedShortcut, ShortcutGroup } from "~/pages/base/shortcuts/list.ts";

/** The commands whose words or keys contain every word of the query; groups without any go. */
export function filterShortcutRows(
  groups: readonly ShortcutGroup[],
  query: string,
): readonly ShortcutGroup[] {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean);
  return groups
    .map((group) => ({
      ...group,
      commands: group.commands.filter((command) => {
        const text = searchText(command);
        return words.every((word) => text.includes(word));
      }),
    }))
    .filter(({ commands }) => commands.length > 0);
}

function searchText({ label, keys, aria }: ListedShortcut): string {
  return [label, ...keys, comboSearchText(keys), ...aria].join(" ").toLowerCase();
}

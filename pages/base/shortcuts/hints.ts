import { useMemo } from "react";
import { shortcutCommands, type ShortcutId } from "~/packages/agreed/shortcuts.ts";
import { currentShortcutTable, currentSurface, useShortcutVersion } from "./bindings.ts";
import { comboAriaText, comboDisplayParts, formatCombo } from "./combos.ts";
import { keysFor } from "./conflicts.ts";

interface ShortcutHints {
  /** "Search (⌘K)". The label is the command's own unless another is given. */
  readonly hint: (id: ShortcutId, label?: string) => string;
  /** For `aria-keyshortcuts`. */
  readonly aria: (...ids: readonly ShortcutId[]) => string | undefined;
  /** The key caps of the command's first key. */
  readonly keys: (id: ShortcutId) => readonly string[];
  /** The command's first key as one text. */
  readonly label: (id: ShortcutId) => string | undefined;
}

/** The current keys of commands, for tooltips and menus. */
export function useShortcutHints(): ShortcutHints {
  const version = useShortcutVersion();
  return useMemo(() => {
    const firstKey = (id: ShortcutId) =>
      version > 0 ? keysFor(currentShortcutTable()[id], currentSurface)[0] : undefined;
    const label = (id: ShortcutId) => {
      const combo = firstKey(id);
      return combo && formatCombo(combo);
    };
    return {
      hint(id, text = shortcutCommands[id].label) {
        const keys = label(id);
        return keys ? `${text} (${keys})` : text;
      },
      aria: (...ids) =>
        ids
          .map(firstKey)
          .filter((combo) => combo !== undefined)
          .map(comboAriaText)
          .join(" ") || undefined,
      keys(id) {
        const combo = firstKey(id);
        return combo ? comboDisplayParts(combo) : [];
      },
      label,
    };
  }, [version]);
}

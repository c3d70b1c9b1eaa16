import { shortcutCommands } from "~/packages/agreed/shortcuts.ts";
import { formatCombo } from "~/pages/base/shortcuts/combos.ts";
import type { ShortcutRefusal } from "~/pages/base/shortcuts/conflicts.ts";

/** Why a pressed key can't be a command's. */
export function shortcutRefusalText(refusal: ShortcutRefusal, combo: string, label: string): string {
  const keys = formatCombo(combo);
  switch (refusal.kind) {
    case "fixed":
      return `${keys} means the same everywhere, so it can't be a shortcut.`;
    case "reserved":
      return `${keys} belongs to the app's menu. Pick another key.`;
    case "shifted":
      return `Shift with ${label}'s key goes further, so pick a key without Shift.`;
    case "taken": {
      const other = holderOf(refusal);
      return `${keys} already does ${other}. Pick another key, or change ${other} first, then ${label}.`;
    }
    default:
      return refusal satisfies never;
  }
}

/** Why a command can't have its own key back. */
export function shortcutTakenText(refusal: ShortcutRefusal, label: string): string {
  const other = holderOf(refusal);
  if (!other) return "";
  return `${other} uses ${label}'s own key now. Change ${other} first, then reset ${label}.`;
}

function holderOf(refusal: ShortcutRefusal): string {
  if (refusal.kind !== "taken") return "";
  return shortcutCommands[refusal.by].label || "another shortcut";
}

/*
 * Turns the current shortcut table into groups of display-ready rows. The hook rebuilds them only
 * when the version of the bindings changes, so whatever alters a binding has to change that number
 * too. Keys are those of the surface the app runs on, and commands for developers are left out.
 */
import { useMemo } from "react";
import {
  shortcutScopeNames,
  type ShortcutCommand,
  type ShortcutId,
  type ShortcutScope,
} from "~/packages/agreed/shortcuts.ts";
import { currentShortcutTable, currentSurface, isRebound, useShortcutVersion } from "./bindings.ts";
import { comboAriaText, comboDisplayParts, formatCombo } from "./combos.ts";
import { isLockedCommand, keysFor, shortcutIds } from "./conflicts.ts";

export interface ListedShortcut {
  readonly id: ShortcutId;
  readonly label: string;
  /** each key as a text, as key caps, and for assistive technology */
  readonly keys: readonly string[];
  /**
   * Runs parallel to `keys` and `aria`: index 0 in all three is the same combination, here split
   * into its caps.
   */
  readonly parts: readonly (readonly string[])[];
  readonly aria: readonly string[];
  readonly changed: boolean;
  readonly locked: boolean;
}

export interface ShortcutGroup {
  readonly scope: ShortcutScope;
  readonly name: string;
  readonly commands: readonly ListedShortcut[];
}

/** Every command that has a key, region by region, for the shortcut editor. */
export function useShortcutList(): readonly ShortcutGroup[] {
  const version = useShortcutVersion();
  return useMemo(() => {
    // Version 0 gives no groups at all, just as the hints then show no keys.
    if (version === 0) return [];
    const table = currentShortcutTable();
    // Groups follow the order of the scope names. One whose commands are all filtered out stays,
    // with an empty list.
    return Object.entries(shortcutScopeNames).map(([scope, name]) => ({
      scope: scope as ShortcutScope,
      name,
      commands: shortcutIds
        .filter((id) => table[id].scope === scope && !table[id].debug)
        .map((id) => listedShortcut(id, table[id]))
        .filter(({ keys }) => keys.length > 0),
    }));
  }, [version]);
}

function listedShortcut(id: ShortcutId, command: ShortcutCommand): ListedShortcut {
  const combos = keysFor(command, currentSurface);
  return {
    id,
    label: command.label,
    keys: combos.map((combo) => formatCombo(combo)),
    parts: combos.map((combo) => comboDisplayParts(combo)),
    aria: combos.map(comboAriaText),
    changed: isRebound(id),
    locked: isLockedCommand(command),
  };
}

import {
  shortcutCommands,
  shortcutScopeParents,
  type ShortcutCommand,
  type ShortcutId,
  type ShortcutScope,
} from "~/packages/agreed/shortcuts.ts";
import { normalizeCombo, withShift } from "./combos.ts";

export type ShortcutTable = Readonly<Record<ShortcutId, ShortcutCommand>>;

/** Where the app runs: on an Apple platform or not, in a browser tab or as an app of its own. */
export interface ShortcutSurface {
  readonly mac: boolean;
  readonly web: boolean;
}

/** Why a key can't be bound to a command. */
export type ShortcutRefusal =
  | { readonly kind: "fixed" | "shifted" | "reserved" }
  | { readonly kind: "taken"; readonly by: ShortcutId };

/** A key that is reserved or, with `other`, that an earlier command already has. */
interface ShortcutConflict {
  readonly id: ShortcutId;
  readonly combo: string;
  readonly other?: ShortcutId;
}

/** Keys of the platform and of the application menu. */
const reservedCombos = {
  desktop: {
    apple:
      "Meta+Q Meta+H Alt+Meta+H Meta+Z Shift+Meta+Z Meta+X Meta+C Meta+V Meta+A Alt+Meta+I Meta+0 Meta+= Shift+Meta+= Meta+- Ctrl+Meta+F Meta+M Meta+W Shift+Meta+W",
    other:
      "Ctrl+Z Ctrl+Y Ctrl+Shift+Z Ctrl+X Ctrl+C Ctrl+V Ctrl+A Ctrl+Shift+I Ctrl+0 Ctrl+= Ctrl+Shift+= Ctrl+- F11 Ctrl+W Ctrl+Shift+W Alt+F4",
    both: "",
  },
  web: {
    apple: "Meta+W Meta+T Meta+N Shift+Meta+N Shift+Meta+T Shift+Meta+W Meta+Q",
    other: "Ctrl+W Ctrl+T Ctrl+N Ctrl+Shift+N Ctrl+Shift+T Ctrl+Shift+W Ctrl+F4",
    both: "Ctrl+Tab Ctrl+Shift+Tab Ctrl+PageUp Ctrl+PageDown Alt+Meta+ArrowLeft Alt+Meta+ArrowRight Shift+Meta+[ Shift+Meta+]",
  },
};

export const shortcutIds = Object.keys(shortcutCommands) as readonly ShortcutId[];

/** The command's keys on a surface, in canonical form. */
export function keysFor(command: ShortcutCommand, { mac, web }: ShortcutSurface): readonly string[] {
  const keys = "desktop" in command.keys ? command.keys[web ? "web" : "desktop"] : command.keys;
  return [...new Set(keys.map((combo) => normalizeCombo(combo, mac)))];
}

/** Every key that is reserved, or that two commands would both answer to. */
export function findShortcutConflicts(
  table: ShortcutTable,
  surface: ShortcutSurface,
): readonly ShortcutConflict[] {
  const reserved = reservedOn(surface);
  const seen: { readonly id: ShortcutId; readonly combo: string }[] = [];
  const conflicts: ShortcutConflict[] = [];
  for (const id of shortcutIds) {
    for (const combo of keysFor(table[id], surface)) {
      if (reserved.has(combo) && !(table[id].menu && !surface.web)) conflicts.push({ id, combo });
      for (const earlier of seen) {
        if (earlier.combo === combo && combo !== "Escape" && doClash(table[id], table[earlier.id])) {
          conflicts.push({ id, combo, other: earlier.id });
        }
      }
      seen.push({ id, combo });
    }
  }
  return conflicts;
}

/** The other command of the first clash that a command is part of. */
export function findTaken(
  table: ShortcutTable,
  id: ShortcutId,
  surface: ShortcutSurface,
): ShortcutRefusal | undefined {
  for (const { id: later, other } of findShortcutConflicts(table, surface)) {
    if (other && (later === id || other === id)) return { kind: "taken", by: later === id ? other : later };
  }
  return undefined;
}

/** Why a combo can't be bound to a command, whatever the other commands use. */
export function checkBinding(
  command: ShortcutCommand,
  combo: string,
  surface: ShortcutSurface,
): ShortcutRefusal | undefined {
  if (isLockedCommand(command) || isFixedCombo(combo)) return { kind: "fixed" };
  if (usesShiftPairs(command) && withShift(combo) === combo) return { kind: "shifted" };
  const reserved = reservedOn(surface);
  return withShiftPair(command, combo).some((one) => reserved.has(one)) ? { kind: "reserved" } : undefined;
}

/**
 * Commands of the application menu, those that people know by Escape or Enter, and those that read a number from the
 * key keep their keys.
 */
export function isLockedCommand(command: ShortcutCommand): boolean {
  const keys = allKeys(command);
  return (
    (command.menu ?? false) ||
    keys.some((combo) => /(?:^|\+)(?:Escape|Enter)$/.test(combo)) ||
    keys.filter((combo) => /(?:^|\+)[1-9]$/.test(combo)).length > 1
  );
}

/** The combo, and its Shift form for a command that tells the two apart (a long step, a selection). */
export function withShiftPair(command: ShortcutCommand, combo: string): readonly string[] {
  return usesShiftPairs(command) ? [combo, withShift(combo)] : [combo];
}

function usesShiftPairs(command: ShortcutCommand): boolean {
  const keys = allKeys(command);
  return keys.some((combo) => withShift(combo) !== combo && keys.includes(withShift(combo)));
}

function isFixedCombo(combo: string): boolean {
  return /(?:^|\+)(?:Escape|Enter)$|^(?:Shift\+)?Tab$/.test(combo);
}

function allKeys({ keys }: ShortcutCommand): readonly string[] {
  const both = "desktop" in keys ? [...keys.desktop, ...keys.web] : keys;
  return both.map((combo) => normalizeCombo(combo, false));
}

function doClash(later: ShortcutCommand, earlier: ShortcutCommand): boolean {
  const isInside = scopeChain(later.scope).includes(earlier.scope);
  const isAround = scopeChain(earlier.scope).includes(later.scope);
  const isShadowed =
    later.scope !== earlier.scope && ((isInside && later.shadow) || (isAround && earlier.shadow));
  // Open files stand beside the other scopes, not inside one of them, so none may share a key with theirs.
  const isBeside = later.scope === "files" || earlier.scope === "files";
  return (isInside || isAround || isBeside) && !isShadowed;
}

function scopeChain(scope: ShortcutScope): readonly ShortcutScope[] {
  const parent = shortcutScopeParents[scope];
  return parent ? [scope, ...scopeChain(parent)] : [scope];
}

function reservedOn({ mac, web }: ShortcutSurface): ReadonlySet<string> {
  const lists = reservedCombos[web ? "web" : "desktop"];
  return new Set(`${mac ? lists.apple : lists.other} ${lists.both}`.trim().split(" "));
}

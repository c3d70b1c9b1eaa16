import { useSyncExternalStore } from "react";
import { shortcutCommands, type ShortcutId } from "~/packages/agreed/shortcuts.ts";
import { createListeners } from "../listeners.ts";
import { onOtherPerson } from "../other-person.ts";
import { parseRecord } from "../records.ts";
import { localKeys } from "../storage-keys.ts";
import { readStored, writeStored } from "../storage.ts";
import { comboFromEvent, isApplePlatform, isValidCombo } from "./combos.ts";
import {
  checkBinding,
  findShortcutConflicts,
  findTaken,
  keysFor,
  shortcutIds,
  withShiftPair,
  type ShortcutRefusal,
  type ShortcutSurface,
  type ShortcutTable,
} from "./conflicts.ts";

/** The keys that the person has put in place of a command's own. */
type ShortcutBindings = ReadonlyMap<ShortcutId, readonly string[]>;

/** The pages take the app's own keys even where they run in a browser. */
export const currentSurface: ShortcutSurface = { mac: isApplePlatform(), web: false };

/** Grows with every change of the bindings. */
let version = 1;
let bindings: ShortcutBindings | undefined;
let table: { readonly version: number; readonly commands: ShortcutTable } | undefined;
const listeners = createListeners();

// Signing out takes them along, unless the window was closed before it was done.
onOtherPerson(resetAllShortcuts);

export function shortcutVersion(): number {
  return version;
}

/** 0 where the page is rendered without a browser: no key is shown there. */
export function useShortcutVersion(): number {
  return useSyncExternalStore(listeners.add, shortcutVersion, () => 0);
}

/** Every command with the keys it has now. */
export function currentShortcutTable(): ShortcutTable {
  if (table?.version !== version) table = { version, commands: applyBindings(currentBindings()) };
  return table.commands;
}

export function isRebound(id: ShortcutId): boolean {
  return currentBindings().has(id);
}

/** Gives a command a new key, or says why it can't have it. */
export function setShortcut(id: ShortcutId, combo: string): ShortcutRefusal | undefined {
  const current = currentShortcutTable();
  const keys = withShiftPair(current[id], combo);
  const refusal =
    checkBinding(current[id], combo, currentSurface) ??
    findTaken({ ...current, [id]: { ...current[id], keys } }, id, currentSurface);
  if (refusal) return refusal;
  // The command's own key is no change.
  const isOwn = combo === keysFor(shortcutCommands[id], currentSurface)[0];
  if (!isOwn || resetShortcut(id))
    save(new Map(currentBindings()).set(id, withShiftPair(shortcutCommands[id], combo)));
  return undefined;
}

/** Gives a command its own key back, unless another command has taken it since. */
export function resetShortcut(id: ShortcutId): ShortcutRefusal | undefined {
  const taken = findTaken({ ...currentShortcutTable(), [id]: shortcutCommands[id] }, id, currentSurface);
  if (!taken) {
    const rest = new Map(currentBindings());
    rest.delete(id);
    save(rest);
  }
  return taken;
}

export function resetAllShortcuts(): void {
  save(new Map());
}

/** Reads what the device has stored, leaving out whatever could not be bound today. */
export function readBindings(stored: string | undefined, surface: ShortcutSurface): ShortcutBindings {
  const accepted = new Map<ShortcutId, readonly string[]>();
  for (const [id, keys] of Object.entries(parseRecord(stored ?? "") ?? {})) {
    const combo: unknown = Array.isArray(keys) ? keys[0] : undefined;
    if (!isShortcutId(id) || typeof combo !== "string" || !isValidCombo(combo)) continue;
    const command = shortcutCommands[id];
    if (!checkBinding(command, combo, surface)) accepted.set(id, withShiftPair(command, combo));
  }
  for (;;) {
    const clash = findShortcutConflicts(applyBindings(accepted), surface).find(
      ({ id, other }) => accepted.has(id) || (other && accepted.has(other)),
    );
    if (!clash) return accepted;
    accepted.delete(accepted.has(clash.id) ? clash.id : clash.other!);
  }
}

/**
 * Takes key presses before anything else on the page, for the shortcut editor. Tab and lone modifiers pass
 * through. Returns the function that stops listening.
 */
export function captureCombo(onCombo: (combo: string) => void, onCancel: () => void): () => void {
  const onKeyDown = (event: KeyboardEvent) => {
    const combo = comboFromEvent(event);
    if (event.isComposing || !isValidCombo(combo) || combo === "Tab" || combo === "Shift+Tab") return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (combo === "Escape") onCancel();
    else onCombo(combo);
  };
  window.addEventListener("keydown", onKeyDown, true);
  return () => window.removeEventListener("keydown", onKeyDown, true);
}

function currentBindings(): ShortcutBindings {
  bindings ??= readBindings(readStored("local", localKeys.shortcuts), currentSurface);
  return bindings;
}

function applyBindings(bound: ShortcutBindings): ShortcutTable {
  return Object.fromEntries(
    shortcutIds.map((id) => [
      id,
      { ...shortcutCommands[id], keys: bound.get(id) ?? shortcutCommands[id].keys },
    ]),
  ) as unknown as ShortcutTable;
}

function save(next: ShortcutBindings): void {
  const stored = next.size > 0 ? JSON.stringify(Object.fromEntries(next)) : undefined;
  writeStored("local", localKeys.shortcuts, stored);
  announce(next);
}

function announce(next: ShortcutBindings | undefined): void {
  bindings = next;
  version += 1;
  listeners.tell();
}

function isShortcutId(id: string): id is ShortcutId {
  return Object.hasOwn(shortcutCommands, id);
}

// Another window of the app may change the bindings too; this one follows for as long as the page lives.
if (typeof window !== "undefined") {
  window.addEventListener("storage", ({ key }) => {
    if (key === localKeys.shortcuts || key === null) announce(undefined);
  });
}

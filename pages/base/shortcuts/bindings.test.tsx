/*
 * Drives the shortcut bindings through their real storage, from a person's choice of key to the
 * refusal, the stored JSON and the hints drawn from it. The bindings module caches what it has
 * read, so state would leak between tests without the reset before each one. Tests that set keys
 * use the surface of the running platform, here one with Ctrl; those that check rules pass a
 * surface of their own.
 */
import { act, renderHook } from "@testing-library/react";
import { beforeEach, expect, test } from "vitest";
import { shortcutCommands, type ShortcutId } from "~/packages/agreed/shortcuts.ts";
import { localKeys } from "../storage-keys.ts";
import {
  currentShortcutTable,
  isRebound,
  readBindings,
  resetShortcut,
  setShortcut,
  resetAllShortcuts,
} from "./bindings.ts";
import { checkBinding, findShortcutConflicts } from "./conflicts.ts";
import { useShortcutHints } from "./hints.ts";

const mac = { mac: true, web: false };

beforeEach(resetAllShortcuts);

test("the commands' own keys clash nowhere", () => {
  for (const surface of [
    mac,
    { mac: false, web: false },
    { mac: true, web: true },
    { mac: false, web: true },
  ]) {
    expect(findShortcutConflicts(shortcutCommands, surface)).toEqual([]);
  }
});

// Alt+J is free in itself, so where it is refused as "fixed" the command's own keys are the
// reason. Alt+Shift+J is refused because adding Shift gives the same combo, which leaves no second
// key for the pair.
test.each<[ShortcutId, string, string]>([
  ["app.search", "Meta+C", "reserved"],
  ["app.search", "Shift+Tab", "fixed"],
  ["app.search", "Alt+Enter", "fixed"],
  ["composer.send", "Alt+J", "fixed"],
  ["files.close", "Alt+J", "fixed"],
  // They open what the pressed digit says.
  ["app.go", "Alt+J", "fixed"],
  ["search.pick", "Alt+J", "fixed"],
  ["ask.pick", "Alt+J", "fixed"],
  ["library.left", "Alt+Shift+J", "shifted"],
])("%s can't have %s on a Mac: %s", (id, combo, kind) => {
  expect(checkBinding(shortcutCommands[id], combo, mac)).toEqual({ kind });
});

test("a key that another command answers to is refused, and says whose it is", () => {
  expect(setShortcut("library.search", "Ctrl+Tab")).toEqual({ kind: "taken", by: "files.next" });
  expect(setShortcut("app.back", "Ctrl+]")).toEqual({ kind: "taken", by: "app.forward" });
  expect(setShortcut("app.search", "Ctrl+J")).toBeUndefined();
  expect(setShortcut("app.panel", "Ctrl+K")).toBeUndefined();
  // The order matters: app.search moved to Ctrl+J, which let app.panel take Ctrl+K. The first
  // command gets its own key back only after the second has let go of it.
  expect(resetShortcut("app.search")).toEqual({ kind: "taken", by: "app.panel" });
  expect(resetShortcut("app.panel")).toBeUndefined();
  expect(resetShortcut("app.search")).toBeUndefined();
  expect(window.localStorage.getItem(localKeys.shortcuts)).toBeNull();
});

test("choosing a command's own key again leaves nothing changed", () => {
  setShortcut("app.search", "Ctrl+J");
  // A command's own key is handled as a reset, so no entry is written, and an empty set of
  // bindings removes the stored text.
  expect(setShortcut("app.search", "Ctrl+K")).toBeUndefined();
  expect(isRebound("app.search")).toBe(false);
  expect(window.localStorage.getItem(localKeys.shortcuts)).toBeNull();
});

test("a new key is stored with its Shift form, and every hint shows it at once", () => {
  const { result } = renderHook(() => useShortcutHints());
  expect(result.current.hint("library.left")).toBe("Previous file (←)");
  act(() => void setShortcut("library.left", "Alt+J"));
  expect(result.current.hint("library.left", "Back")).toBe("Back (Alt+J)");
  expect(result.current.aria("library.left", "sheet.all", "app.search")).toBe("Alt+J Control+K");
  // Only Alt+J was chosen; the Shift form is added because this command tells the two apart.
  expect(JSON.parse(window.localStorage.getItem(localKeys.shortcuts)!)).toEqual({
    "library.left": ["Alt+J", "Alt+Shift+J"],
  });
});

test("a change in another window is followed", () => {
  window.localStorage.setItem(localKeys.shortcuts, '{"viewer.mute":["Alt+M"]}');
  // Browsers send this event only to other windows, so the test sends it by hand. It drops the
  // cached bindings, and the next look at the table reads storage again.
  window.dispatchEvent(new StorageEvent("storage", { key: localKeys.shortcuts }));
  expect(currentShortcutTable()["viewer.mute"].keys).toEqual(["Alt+M"]);
});

// "toString" is left out because only the command table's own properties count. On a clash the
// order of the command table decides, not that of the JSON: app.panel is stored first and still
// loses.
test.each([
  ["not JSON", "{", {}],
  ["no list of texts", '{"app.search":"Alt+J","app.panel":[1]}', {}],
  [
    "unknown commands and refused keys",
    '{"toString":["Alt+J"],"app.search":["Meta+C"],"app.panel":["Alt+jj"]}',
    {},
  ],
  [
    "two commands on one key: the later one loses it",
    '{"app.panel":["Alt+J"],"app.search":["Alt+J"]}',
    { "app.search": ["Alt+J"] },
  ],
])("stored bindings: %s", (_, stored, bindings) => {
  expect(Object.fromEntries(readBindings(stored, mac))).toEqual(bindings);
});

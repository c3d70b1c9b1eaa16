/*
 * Pins the canonical form of a combo, which bindings are stored and compared in, and the texts
 * made from it for display, screen readers and search.
 */
import { expect, test } from "vitest";
import { comboAriaText, comboFromEvent, comboSearchText, formatCombo, normalizeCombo } from "./combos.ts";

const plain = { code: "", ctrlKey: false, altKey: false, shiftKey: false, metaKey: false };

// With a modifier held, a character outside A to Z gives way to the physical key: Alt with "∂" on
// KeyD is Alt+D. Shift stays for letters but is dropped for "?", which already implies it.
test.each([
  ["K", { key: "k", code: "KeyK" }],
  ["Shift+K", { key: "K", code: "KeyK", shiftKey: true }],
  ["?", { key: "?", code: "Slash", shiftKey: true }],
  ["Shift+Space", { key: " ", code: "Space", shiftKey: true }],
  ["Alt+D", { key: "∂", code: "KeyD", altKey: true }],
  ["Alt+S", { key: "ß", code: "KeyS", altKey: true }],
  ["Alt+N", { key: "Dead", code: "KeyN", altKey: true }],
  ["Ctrl+K", { key: "л", code: "KeyK", ctrlKey: true }],
  ["Shift+Meta+[", { key: "{", code: "BracketLeft", shiftKey: true, metaKey: true }],
  ["Ctrl+Alt+Shift+ArrowLeft", { key: "ArrowLeft", ctrlKey: true, altKey: true, shiftKey: true }],
])("reads %s from a key press", (combo, press) => {
  expect(comboFromEvent({ ...plain, ...press })).toBe(combo);
});

// In "Ctrl++" only a plus with something after it separates, so the last one is the key. The shown
// minus is a longer sign than the hyphen in the combo.
test.each([
  ["Mod+Shift+]", true, "Shift+Meta+]", "⇧⌘]", "Shift+Meta+]"],
  ["Mod+Shift+]", false, "Ctrl+Shift+]", "Ctrl+Shift+]", "Control+Shift+]"],
  ["Ctrl++", true, "Ctrl++", "⌃+", "Control+Plus"],
  ["Mod+-", false, "Ctrl+-", "Ctrl+−", "Control+-"],
  ["Escape", true, "Escape", "Esc", "Escape"],
])("%s with Apple keys %s is %s, shown as %s, spoken as %s", (written, mac, combo, shown, spoken) => {
  expect(normalizeCombo(written, mac)).toBe(combo);
  expect(formatCombo(combo, mac)).toBe(shown);
  expect(comboAriaText(combo)).toBe(spoken);
});

test("keys are found by the names of their signs", () => {
  expect(comboSearchText(["⇧⌘K", "Esc"])).toContain(" cmd command K");
});

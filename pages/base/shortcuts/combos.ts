/**
 * A combo is a key with its modifiers, in one canonical form that everything compares: "Ctrl+Enter",
 * "Shift+Meta+]", "?". Only the command table writes "Mod" for the platform's own modifier.
 */

const modifierOrder = ["Ctrl", "Alt", "Shift", "Meta"] as const;
const namedKeys =
  "Escape|Enter|Tab|Space|Backspace|Delete|Insert|Home|End|PageUp|PageDown|ArrowUp|ArrowDown|ArrowLeft|ArrowRight";
const validPattern = new RegExp(
  String.raw`^(?:Ctrl\+)?(?:Alt\+)?(?:Shift\+)?(?:Meta\+)?(?:[A-Z0-9]|[^\sA-Za-z0-9]|F(?:[1-9]|1\d|2[0-4])|${namedKeys})$`,
  "u",
);
const symbolCodes: Readonly<Record<string, string>> = {
  BracketLeft: "[",
  BracketRight: "]",
  Slash: "/",
  Backslash: "\\",
  Minus: "-",
  Equal: "=",
  Comma: ",",
  Period: ".",
  Semicolon: ";",
  Quote: "'",
  Backquote: "`",
};
const appleModifiers: Readonly<Record<string, string>> = { Ctrl: "⌃", Alt: "⌥", Shift: "⇧", Meta: "⌘" };
const shownKeys: Readonly<Record<string, string>> = {
  Escape: "Esc",
  ArrowLeft: "←",
  ArrowRight: "→",
  ArrowUp: "↑",
  ArrowDown: "↓",
  "-": "−",
};
const searchWords: Readonly<Record<string, string>> = {
  "⌘": " cmd command ",
  "⌥": " opt option alt ",
  "⇧": " shift ",
  "⌃": " ctrl control ",
  Esc: " esc escape ",
};

type KeyPress = Pick<KeyboardEvent, "key" | "code" | "ctrlKey" | "altKey" | "shiftKey" | "metaKey">;

/** The combo of a key press. */
export function comboFromEvent(event: KeyPress): string {
  const { key, code, ctrlKey, altKey, metaKey } = event;
  const isModified = ctrlKey || altKey || metaKey;
  const isCharacter = Array.from(key).length === 1 && key !== " ";
  const isLetter = isCharacter && key.toLowerCase() !== key.toUpperCase();
  const combo = (name: string, shiftKey = event.shiftKey) =>
    join({ Ctrl: ctrlKey, Alt: altKey, Shift: shiftKey, Meta: metaKey }, name);

  if (key === " ") return combo("Space");
  if (isLetter && (!isModified || /^[a-z]$/i.test(key))) return combo(key.toUpperCase());
  // A modifier can turn the key into another character, which the person doesn't think of.
  if ((isCharacter && isModified) || key === "Dead" || key === "Unidentified") {
    return combo(characterOf(code) ?? key.toUpperCase());
  }
  // The character already says that Shift was held: "?" rather than "Shift+?".
  return isCharacter ? combo(key, false) : combo(key);
}

/** The canonical form of a combo as the command table writes it. */
export function normalizeCombo(combo: string, mac: boolean): string {
  const { modifiers, key } = splitCombo(combo);
  const held = new Set(modifiers.map((name) => (name === "Mod" ? (mac ? "Meta" : "Ctrl") : name)));
  return join(
    { Ctrl: held.has("Ctrl"), Alt: held.has("Alt"), Shift: held.has("Shift"), Meta: held.has("Meta") },
    Array.from(key).length === 1 ? key.toUpperCase() : key,
  );
}

/** The combo with Shift held as well. */
export function withShift(combo: string): string {
  return normalizeCombo(`Shift+${combo}`, false);
}

/** Whether a person may bind a combo of this form at all. */
export function isValidCombo(combo: string): boolean {
  return validPattern.test(combo);
}

/** The combo as separate key caps: ["⌘", "K"] or ["Ctrl", "K"]. */
export function comboDisplayParts(combo: string, mac = isApplePlatform()): readonly string[] {
  const { modifiers, key } = splitCombo(combo);
  const shown = modifiers.map((name) =>
    mac ? (appleModifiers[name] ?? name) : name === "Meta" ? "Win" : name,
  );
  return [...shown, shownKeys[key] ?? key];
}

/** "⌘K" on Apple platforms, "Ctrl+K" elsewhere. */
export function formatCombo(combo: string, mac = isApplePlatform()): string {
  return comboDisplayParts(combo, mac).join(mac ? "" : "+");
}

/** The combo as the attribute `aria-keyshortcuts` wants it. */
export function comboAriaText(combo: string): string {
  const { modifiers, key } = splitCombo(combo);
  const names = modifiers.map((name) => (name === "Ctrl" ? "Control" : name));
  return [...names, key === "+" ? "Plus" : key].join("+");
}

/** Words by which a person may look for the displayed keys. */
export function comboSearchText(keys: readonly string[]): string {
  return keys.join(" ").replace(/[⌘⌥⇧⌃]|Esc/g, (sign) => searchWords[sign]!);
}

export function isApplePlatform(): boolean {
  return typeof navigator !== "undefined" && /Mac|iPhone|iPad|iPod/.test(navigator.userAgent);
}

function splitCombo(combo: string): { readonly modifiers: readonly string[]; readonly key: string } {
  // A "+" at the very end is the key itself.
  const parts = combo.split(/\+(?=.)/su);
  return { modifiers: parts.slice(0, -1), key: parts.at(-1)! };
}

function join(held: Readonly<Record<(typeof modifierOrder)[number], boolean>>, key: string): string {
  return [...modifierOrder.filter((name) => held[name]), key].join("+");
}

function characterOf(code: string): string | undefined {
  return /^(?:Key|Digit)(.)$/.exec(code)?.[1] ?? symbolCodes[code];
}

type ShortcutHints = {
  readonly hint: (id: string, label?: string) => string;
  readonly aria: (...ids: readonly string[]) => string | undefined;
  readonly keys: (id: string) => readonly string[];
  readonly label: (id: string) => string;
};

const noBindings: ShortcutHints = {
  hint: (id, label = id) => label,
  aria: () => undefined,
  keys: () => [],
  label: (id) => id,
};

/** How the keys of commands read in tooltips and menus. */
export function useShortcutHints(): ShortcutHints {
  return noBindings;
}

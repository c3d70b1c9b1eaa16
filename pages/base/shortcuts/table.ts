export interface ShortcutCommand {
  readonly label: string;
  readonly scope: string;
  /** One list for every surface, or one for each. */
  readonly keys: readonly string[] | { readonly web: readonly string[]; readonly desktop: readonly string[] };
  /** Started by the application menu, never by a key press in the page. */
  readonly menu?: boolean;
}

export const shortcutCommands: { readonly "files.close": ShortcutCommand } = {
  "files.close": {
    label: "Close tab",
    scope: "files",
    keys: { web: ["Alt+W"], desktop: ["Mod+W"] },
    menu: true,
  },
};

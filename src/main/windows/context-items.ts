import type { ContextMenuParams, MenuItemConstructorOptions } from "electron";

type Under = Pick<
  ContextMenuParams,
  "dictionarySuggestions" | "misspelledWord" | "isEditable" | "selectionText"
> & {
  readonly editFlags: Pick<
    ContextMenuParams["editFlags"],
    "canCut" | "canCopy" | "canPaste" | "canSelectAll"
  >;
};

/** The items of a page's context menu, from what lies under the pointer. */
export function contextItems(
  under: Under,
  spelling: { readonly replace: (word: string) => void; readonly learn: (word: string) => void },
): readonly MenuItemConstructorOptions[] {
  const { misspelledWord, editFlags } = under;
  const spellingItems: readonly MenuItemConstructorOptions[] = misspelledWord
    ? [
        ...under.dictionarySuggestions.map((word) => ({ label: word, click: () => spelling.replace(word) })),
        { label: "Learn Spelling", click: () => spelling.learn(misspelledWord) },
        { type: "separator" },
      ]
    : [];
  if (under.isEditable)
    return [
      ...spellingItems,
      { role: "cut", enabled: editFlags.canCut },
      { role: "copy", enabled: editFlags.canCopy },
      { role: "paste", enabled: editFlags.canPaste },
      { role: "selectAll", enabled: editFlags.canSelectAll },
    ];
  return under.selectionText.trim() ? [...spellingItems, { role: "copy" }] : spellingItems;
}

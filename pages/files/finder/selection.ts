import { parentPath } from "~/pages/repositories/path-names.ts";

/** What is selected in one repository. Without a repository, the ids are those of places. */
export interface FileSelection {
  readonly repositoryId: string;
  readonly ids: ReadonlySet<string>;
  /** Where ranges begin. */
  readonly anchor?: string | undefined;
}

interface Item {
  readonly id: string;
}

/** What a press says about the selection; only key presses have a key. */
export interface SelectEvent {
  readonly shiftKey: boolean;
  readonly metaKey: boolean;
  readonly ctrlKey: boolean;
  readonly key?: string | boolean;
}

export type SelectMode = "replace" | "add" | "toggle";

export const emptySelection: FileSelection = { repositoryId: "", ids: new Set() };

/** The selection after a press on an item, among all items as they are shown. */
export function selectionReducer(
  selection: FileSelection,
  repositoryId: string,
  { id }: Item,
  event: SelectEvent,
  items: readonly Item[],
): FileSelection {
  const isSame = selection.repositoryId === repositoryId;
  const before = isSame ? selection.ids : emptySelection.ids;
  const anchor = isSame ? selection.anchor : undefined;
  const anchorAt = items.findIndex((item) => item.id === anchor);
  const at = items.findIndex((item) => item.id === id);
  if (event.shiftKey && anchorAt >= 0 && at >= 0) {
    const range = items.slice(Math.min(anchorAt, at), Math.max(anchorAt, at) + 1).map((item) => item.id);
    return { repositoryId, ids: new Set(event.key ? range : [...before, ...range]), anchor };
  }
  if (event.metaKey || event.ctrlKey) return { repositoryId, ids: toggled(before, [id]), anchor: id };
  return { repositoryId, ids: new Set([id]), anchor: id };
}

/** A press with the pointer alone. */
export function isPlainClick({ shiftKey, metaKey, ctrlKey, key }: SelectEvent): boolean {
  return !shiftKey && !metaKey && !ctrlKey && !key;
}

export function isSelected(selection: FileSelection, repositoryId: string, id: string): boolean {
  return selection.repositoryId === repositoryId && selection.ids.has(id);
}

/** Selects several at once, in place of what was selected or with it. */
export function updateSelection(
  selection: FileSelection,
  repositoryId: string,
  mode: SelectMode,
  ids: readonly string[],
): FileSelection {
  const keeps = mode !== "replace" && selection.repositoryId === repositoryId;
  const before = keeps ? selection.ids : emptySelection.ids;
  const next = mode === "toggle" ? toggled(before, ids) : new Set([...before, ...ids]);
  if (next.size === 0 && selection.ids.size === 0) return selection;
  return { repositoryId, ids: next, anchor: ids[0] ?? (keeps ? selection.anchor : undefined) };
}

/** Without those that lie in another one of them. */
export function topmostPaths(paths: readonly string[]): readonly string[] {
  const all = new Set(paths);
  const isInside = (path: string): boolean => {
    const folder = parentPath(path);
    return folder !== "/" && (all.has(folder) || isInside(folder));
  };
  return paths.filter((path) => !isInside(path));
}

function toggled(ids: ReadonlySet<string>, changed: readonly string[]): ReadonlySet<string> {
  const next = new Set(ids);
  for (const id of changed) if (!next.delete(id)) next.add(id);
  return next;
}

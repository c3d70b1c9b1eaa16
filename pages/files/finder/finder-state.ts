import { isUnder, rebasePath } from "~/pages/repositories/moved-paths.ts";
import { parentPath } from "~/pages/repositories/path-names.ts";
import {
  emptySelection,
  type FileSelection,
  type SelectEvent,
  type SelectMode,
  selectionReducer,
  updateSelection,
} from "./selection.ts";

export interface FinderSearchText {
  readonly text: string;
  /** What the person last finished with Enter. */
  readonly entered: string;
}

export const noSearch: FinderSearchText = { text: "", entered: "" };

/** The item that the keyboard is on: by its id in the list, or by its key in the tree; empty for none. */
export interface CurrentItem {
  readonly part: "list" | "tree";
  readonly id: string;
}

/** What one place of the Finder shows, what is selected in it, and where the keyboard is. */
export interface FinderState {
  /** Whose files are shown; empty among the places themselves. */
  readonly repositoryId: string;
  readonly folder: string;
  readonly search: FinderSearchText;
  readonly selection: FileSelection;
  readonly current: CurrentItem;
}

export type FinderChange =
  | { readonly type: "current"; readonly item: CurrentItem }
  | { readonly type: "go"; readonly folder: string }
  | { readonly type: "search"; readonly search: FinderSearchText }
  | {
      readonly type: "press";
      readonly repositoryId: string;
      readonly id: string;
      readonly event: SelectEvent;
      /** All that stand with it, as they are shown. */
      readonly items: readonly { readonly id: string }[];
    }
  | {
      readonly type: "band";
      readonly mode: SelectMode;
      readonly ids: readonly string[];
      /** What was selected before the band began. */
      readonly from: FileSelection;
    }
  | { readonly type: "only"; readonly id: string }
  | { readonly type: "clear" }
  /** Files have gone into another folder. */
  | { readonly type: "moved" }
  /** Somebody has given it another name. */
  | { readonly type: "renamed"; readonly from: string; readonly to: string }
  | { readonly type: "deleted"; readonly path: string }
  /** Only these can still be seen. */
  | { readonly type: "seen"; readonly isSeen: (id: string) => boolean };

export const noItem: CurrentItem = { part: "list", id: "" };

export function firstFinderState(repositoryId: string, folder: string): FinderState {
  return { repositoryId, folder, search: noSearch, selection: emptySelection, current: noItem };
}

export function changeFinder(state: FinderState, change: FinderChange): FinderState {
  const { repositoryId, selection, current } = state;
  const select = (next: FileSelection): FinderState =>
    next === selection ? state : { ...state, selection: next };
  switch (change.type) {
    case "current":
      return isSameItem(current, change.item) ? state : { ...state, current: change.item };
    case "go": {
      if (change.folder === state.folder) return state;
      const isThere = (id: string): boolean => parentPath(id) === change.folder;
      return { ...state, folder: change.folder, search: noSearch, selection: keep(selection, isThere) };
    }
    case "search":
      return change.search === state.search ? state : { ...state, search: change.search };
    case "press":
      return select(selectionReducer(selection, change.repositoryId, change, change.event, change.items));
    case "band":
      return select(updateSelection(change.from, repositoryId, change.mode, change.ids));
    case "only":
      return {
        ...select(only(repositoryId, change.id)),
        current: current.part === "list" ? { part: "list", id: change.id } : current,
      };
    case "clear":
    case "moved":
      return select(selection.ids.size > 0 ? emptySelection : selection);
    case "renamed": {
      const newPath = (id: string): string => rebasePath(id, change.from, change.to) ?? id;
      const isHere = selection.repositoryId === repositoryId;
      return {
        ...select(isHere ? follow(selection, newPath) : selection),
        current: renamedItem(current, repositoryId, newPath),
      };
    }
    case "deleted":
      return select(keep(selection, (id) => !isUnder(id, change.path)));
    case "seen":
      // A selection in another place shows only in the tree, and no command applies to it: it may stay.
      return selection.repositoryId === repositoryId ? select(keep(selection, change.isSeen)) : state;
    default:
      return change satisfies never;
  }
}

/** What a command applies to: all that is selected, when it is given on one of them; nothing behind search results. */
export function targetsOf(
  { repositoryId, search, selection }: FinderState,
  pressed?: string,
): readonly string[] {
  const isShown = selection.repositoryId === repositoryId && search.text.trim() === "";
  const ids = isShown ? selection.ids : emptySelection.ids;
  return pressed === undefined || ids.has(pressed) ? [...ids] : [pressed];
}

/** What takes the place of an item that is gone from a list: the next, or the last. */
export function idAfter(id: string, before: readonly string[], now: readonly string[]): string {
  const left = new Set(now);
  const isLeft = (other: string): boolean => left.has(other);
  const at = before.indexOf(id);
  return before.slice(at + 1).find(isLeft) ?? before.slice(0, at).findLast(isLeft) ?? "";
}

function renamedItem(
  item: CurrentItem,
  repositoryId: string,
  newPath: (path: string) => string,
): CurrentItem {
  // The tree's keys begin with the place.
  const place = item.part === "tree" ? `${repositoryId}:` : "";
  return item.id.startsWith(place) ? { ...item, id: place + newPath(item.id.slice(place.length)) } : item;
}

function isSameItem(one: CurrentItem, other: CurrentItem): boolean {
  return one.part === other.part && one.id === other.id;
}

function only(repositoryId: string, id: string): FileSelection {
  return { repositoryId, ids: new Set([id]), anchor: id };
}

function keep(selection: FileSelection, isKept: (id: string) => boolean): FileSelection {
  return follow(selection, (id) => (isKept(id) ? id : undefined));
}

function follow(selection: FileSelection, next: (id: string) => string | undefined): FileSelection {
  const { ids, anchor } = selection;
  if ([...ids].every((id) => next(id) === id)) return selection;
  return {
    ...selection,
    ids: new Set([...ids].flatMap((id) => next(id) ?? [])),
    anchor: anchor && next(anchor),
  };
}

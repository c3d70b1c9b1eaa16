import { useMemo, useReducer, useRef, useState } from "react";
import type { BrowseView } from "~/pages/repositories/browse-view.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { isUnder } from "~/pages/repositories/moved-paths.ts";
import { parentPath } from "~/pages/repositories/path-names.ts";
import type { FinderPlace } from "~/pages/repositories/places.ts";
import { useFilesMoved } from "~/pages/repositories/use-files-moved.ts";
import { orderFiles } from "../listing/file-order.ts";
import type { ShownItem } from "./finder-context.ts";
import {
  changeFinder,
  type CurrentItem,
  type FinderChange,
  firstFinderState,
  noItem,
  noSearch,
  targetsOf,
} from "./finder-state.ts";
import type { FileChange } from "./use-file-commands.ts";

export interface ListOptions {
  /** Whose files are shown; without one, the places themselves are. */
  readonly place: FinderPlace | undefined;
  /** All places there are; empty where the Finder keeps to one. */
  readonly places: readonly FinderPlace[];
  readonly folder: string;
  readonly view: BrowseView;
  readonly onView: (change: Partial<BrowseView>) => void;
  /** Where the keyboard is in the folder tree, which stays the same from one place to the next. */
  readonly treeItem: CurrentItem;
  readonly onTreeItem: (item: CurrentItem) => void;
}

const noPlaces: readonly FinderPlace[] = [];

/** What the list shows of a folder's files, and what is selected there or in the tree. */
export function useFinderList(options: ListOptions, files: readonly FileEntry[]) {
  const { place, places, folder, view } = options;
  const [state, dispatch] = useReducer(changeFinder, undefined, () => ({
    ...firstFinderState(place?.repositoryId ?? "", folder),
    current: options.treeItem,
  }));
  /** Is scrolled to and selected as soon as it is listed, unless the person goes on with something else. */
  const [toShow, setToShow] = useState("");
  // The address decides which folder is on screen.
  if (state.folder !== folder) {
    const change = { type: "go", folder } as const;
    dispatch(change);
    setToShow(changeFinder(state, change).selection.ids.size > 0 ? "" : holderIn(folder, state.folder));
  }
  const inTree = useRef<ReadonlySet<string>>(new Set());
  useFilesMoved((moves, movedIn) => {
    for (const { from, to } of movedIn === state.repositoryId ? moves : [])
      if (parentPath(from) === parentPath(to)) dispatch({ type: "renamed", from, to });
  });
  const topPlaces = place || !["all", "folders"].includes(view.kind) ? noPlaces : places;
  const items = useMemo(
    (): readonly ShownItem[] => [
      ...topPlaces.map((one) => ({ id: one.id, place: one })),
      ...files.map((file) => ({ id: file.id, file })),
    ],
    [topPlaces, files],
  );

  const listed = useMemo(() => new Set(items.map(({ id }) => id)), [items]);
  const seen: FinderChange = {
    type: "seen",
    isSeen: (id) => listed.has(id) || inTree.current.has(id),
  };
  const targets = (pressed?: string): readonly string[] => targetsOf(changeFinder(state, seen), pressed);
  return {
    state,
    query: state.search.text.trim(),
    items,
    change(next: FinderChange): void {
      setToShow("");
      dispatch(seen);
      dispatch(next);
    },
    moveTo(item: CurrentItem): void {
      options.onTreeItem(item.part === "tree" ? item : noItem);
      dispatch({ type: "current", item });
    },
    /** A command has changed files. */
    follow: (done: FileChange): void => {
      if (done.type === "deleted") dispatch(done);
      else if (done.type === "moved") dispatch({ type: "moved" });
      // Until it shows, no key goes to another one.
      else if (done.type === "created") dispatch({ type: "current", item: { part: "list", id: done.path } });
      else
        for (const { from, to } of done.moves) if (!isUnder(folder, from)) dispatch({ type: "only", id: to });
    },
    /**
     * The one way to bring files into view, of which the first is selected. What hides them goes: a search, or a choice
     * of what to show.
     */
    bring(wanted: readonly FileEntry[]): void {
      const here = wanted.filter(({ path }) => parentPath(path) === folder);
      if (orderFiles(here, view).length < here.length) options.onView({ kind: "all" });
      dispatch({ type: "search", search: noSearch });
      setToShow(here[0]?.id ?? "");
    },
    targetsOf: ({ id }: FileEntry) => targets(id),
    selected: () => targets(),
    noteTree(ids: ReadonlySet<string>): void {
      inTree.current = ids;
    },
    toShow,
    onShown(id: string): void {
      dispatch({ type: "only", id });
      setToShow("");
    },
    stay: () => setToShow(""),
  };
}

/** The item of a folder in which a path lies; empty for none. */
export function holderIn(folder: string, path: string): string {
  let holder = path;
  while (holder !== "/" && parentPath(holder) !== folder) holder = parentPath(holder);
  return holder === "/" ? "" : holder;
}

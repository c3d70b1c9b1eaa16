import { useMemo, useReducer, useRef, useState } from "react";
import type { BrowseView } from "~/pages/repositories/browse-view.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { kitOfPath } from "~/pages/repositories/kinds/kit-paths.ts";
import { isUnder } from "~/pages/repositories/moved-paths.ts";
import { parentPath } from "~/pages/repositories/path-names.ts";
import type { FinderPlace } from "~/pages/repositories/places.ts";
import { useFilesMoved } from "~/pages/repositories/use-files-moved.ts";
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
  /** The path of a file to show and select. */
  readonly reveal: string;
  readonly onRevealed: () => void;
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
  /**
   * What is new or has a new name, or the folder that the person comes out of, until it shows or they go on with
   * something else.
   */
  const [toShow, setToShow] = useState("");
  // The address decides which folder is on screen.
  if (state.folder !== folder) {
    const change = { type: "go", folder } as const;
    dispatch(change);
    setToShow(changeFinder(state, change).selection.ids.size > 0 ? "" : holderIn(folder, state.folder));
  }
  const [led, setLed] = useState(options.reveal);
  if (led !== options.reveal) {
    setLed(options.reveal);
    // Whoever is led to a file wants to see it among the others, not among what they searched for before.
    if (options.reveal) dispatch({ type: "search", search: noSearch });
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
      if (done.type === "created") {
        // Until it shows, no key goes to another one.
        dispatch({ type: "current", item: { part: "list", id: done.path } });
        setToShow(done.path);
      } else if (done.type === "deleted") dispatch(done);
      else if (done.type === "moved") dispatch({ type: "moved" });
      else if (done.moves[0]) {
        const { from, to } = done.moves[0];
        if (!isUnder(folder, from)) dispatch({ type: "only", id: to });
        setToShow(to);
      }
    },
    targetsOf: ({ id }: FileEntry) => targets(id),
    selected: () => targets(),
    noteTree(ids: ReadonlySet<string>): void {
      inTree.current = ids;
    },
    reveal: revealedIn(folder, options.reveal) || toShow,
    onRevealed(file: FileEntry): void {
      if (options.reveal || !state.selection.ids.has(file.id)) dispatch({ type: "only", id: file.id });
      setToShow("");
      if (options.reveal) options.onRevealed();
    },
  };
}

/** The item of a folder in which a path lies. */
function holderIn(folder: string, path: string): string {
  let holder = path;
  while (holder !== "/" && parentPath(holder) !== folder) holder = parentPath(holder);
  return holder === "/" ? "" : holder;
}

/** What lies in a kit of the folder on screen is shown by its kit. */
function revealedIn(folder: string, path: string): string {
  const kit = kitOfPath(path)?.kit;
  return kit !== undefined && parentPath(kit) === folder ? kit : path;
}

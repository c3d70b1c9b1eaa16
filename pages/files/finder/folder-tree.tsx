/*
 * Draws places, folders and files as one flat list of rows, with only a window of them in the
 * page. What the person opened and what has been read give the nodes; the expanded folders among
 * them go to the readers, whose readings come back and give new nodes. Focus is held by the Finder
 * as a current item, so keys move that item first and then bring its row into view. The Finder is
 * also told which of its items the tree has rows for.
 */
import { type KeyboardEvent, useCallback, useEffect, useMemo, useRef, useState } from "react";
import { useFinder, useFinderNow } from "./finder-context.ts";
import { indexAt } from "./item-attributes.ts";
import { isPlaceOpen, type TreeNode, type TreeReading, treeNodes } from "./tree-nodes.ts";
import { PlaceReader } from "./tree-readers.tsx";
import { TreeRow } from "./tree-row.tsx";
import { useCurrentRow } from "./use-current-row.ts";
import { type TreeActions, useTreeActions } from "./use-tree-actions.ts";
import { useWindowedRows } from "./windowed-rows.ts";

/** All places with their folders and files. It opens on the way to the folder on screen. */
export function FolderTree() {
  const workspaceId = useFinder((finder) => finder.workspaceId);
  const places = useFinder((finder) => finder.treePlaces);
  const repositoryId = useFinder(({ state }) => state.repositoryId);
  const folder = useFinder(({ state }) => state.folder);
  const hidden = useFinder(({ view }) => view.hidden);
  const now = useFinderNow();
  const tree = useRef<HTMLDivElement>(null);
  const [overrides, setOverrides] = useState<ReadonlyMap<string, boolean>>(new Map());
  const [readings, noteReading] = useReadings();
  // The nodes and the choice of places to read are both worked out from this one object, so they
  // can't disagree on what is open. It keeps its identity until one of its parts changes, which
  // also keeps the nodes and the effect that depends on them from running anew.
  const state = useMemo(
    () => ({ places, repositoryId, folder, overrides, readings }),
    [places, repositoryId, folder, overrides, readings],
  );
  const nodes = useMemo(() => treeNodes(state), [state]);
  useShownIds(nodes, repositoryId);
  const actions = useTreeActions(setOverrides);
  const ids = useMemo(() => nodes.map(({ key }) => key), [nodes]);
  const current = useFinder((finder) => finder.state.current);
  // The current item may belong to another part of the Finder, which knows it by its bare id. Keys
  // in the tree carry the repository in front, so an item "a" of repository "r" is looked for here
  // as "r:a".
  const id = current.part === "tree" ? current.id : `${repositoryId}:${current.id}`;
  const rows = useWindowedRows(tree, { layout: "grid", ids, current: id, findScroller: scrollerAround });
  useCurrentRow(tree, { part: "tree", ids, holderOf: sameElement });
  const at = ids.indexOf(id);
  // One drawn row has to be reachable with Tab. When the current one is outside the window or not
  // in the tree, the first drawn row stands in: with rows 20 to 40 drawn and the current one at 5
  // or at -1, that is row 20.
  const tabStop = at >= rows.from && at < rows.to ? at : rows.from;
  const moveTo = (index: number): void => {
    // The current item is set before the row is scrolled to, as the row may not be drawn yet.
    now().moveTo({ part: "tree", id: ids[index] ?? "" });
    rows.show(index);
  };
  return (
    <nav aria-label="Folders">
      <div
        ref={tree}
        role="tree"
        aria-label="Folders"
        aria-multiselectable
        tabIndex={-1}
        className="grid grid-cols-[minmax(0,1fr)] outline-none"
        onKeyDown={(event) => {
          // The row that has the focus counts first. When the key comes from the tree itself, the
          // current row is used, or the first if there is none.
          const from = indexAt(event.target) ?? Math.max(0, at);
          if (nodes[from] && pressKey(event, nodes, from, actions, moveTo)) event.preventDefault();
        }}
      >
        {rows.before > 0 && <div aria-hidden style={{ height: rows.before }} />}
        {nodes.slice(rows.from, rows.to).map((node, offset) => (
          <TreeRow
            key={node.key}
            node={node}
            index={rows.from + offset}
            isTabStop={rows.from + offset === tabStop}
            actions={actions}
          />
        ))}
        {rows.after > 0 && <div aria-hidden style={{ height: rows.after }} />}
      </div>
      {places
        .filter((place) => isPlaceOpen(state, place))
        .map((place) => (
          <PlaceReader
            key={place.id}
            workspaceId={workspaceId}
            place={place}
            hidden={hidden}
            folders={nodes.flatMap((node) =>
              node.kind === "folder" && node.isExpanded && !node.isPlace && node.place === place
                ? [node]
                : [],
            )}
            onRead={noteReading}
          />
        ))}
    </nav>
  );
}

/** What is read of all that is open. */
function useReadings() {
  const [readings, setReadings] = useState<ReadonlyMap<string, TreeReading>>(new Map());
  // Keeps its identity, so it can be handed to the readers without changing on each render.
  const note = useCallback((key: string, reading: TreeReading | undefined) => {
    // Works on a copy of the latest map, so that several readers reporting at once don't overwrite
    // each other and React sees a new value. An undefined reading removes the key.
    setReadings((before) => {
      const next = new Map(before);
      if (reading) next.set(key, reading);
      else next.delete(key);
      return next;
    });
  }, []);
  return [readings, note] as const;
}

/** Tells the Finder which of its files can be seen here. */
function useShownIds(nodes: readonly TreeNode[], repositoryId: string): void {
  const now = useFinderNow();
  useEffect(() => {
    const ids = nodes.flatMap((node): readonly string[] => {
      if (node.kind === "action") return [];
      // Without a repository the list shows the places themselves, so here their ids count. Inside
      // a repository a place's row stands for none of its files.
      if (node.kind === "folder" && node.isPlace) return repositoryId ? [] : [node.place.id];
      const entry = node.kind === "file" ? node.file : node.folder;
      return entry && node.place.repositoryId === repositoryId ? [entry.id] : [];
    });
    now().noteTree(new Set(ids));
  }, [nodes, repositoryId, now]);
  // Kept apart from the effect above so that the set is emptied only when the tree goes away, not
  // between two changes of the nodes.
  useEffect(() => () => now().noteTree(new Set()), [now]);
}

/** Does what a key means on a row. Gives false when it means nothing. */
function pressKey(
  event: KeyboardEvent,
  nodes: readonly TreeNode[],
  at: number,
  actions: TreeActions,
  moveTo: (index: number) => void,
): boolean {
  // The caller has checked that there is a node at this index.
  const node = nodes[at]!;
  const last = nodes.length - 1;
  const isOpen = node.kind === "folder" && node.isExpanded;
  switch (event.key) {
    case "ArrowDown":
      moveTo(Math.min(last, at + 1));
      return true;
    case "ArrowUp":
      moveTo(Math.max(0, at - 1));
      return true;
    case "Home":
      moveTo(0);
      return true;
    case "End":
      moveTo(last);
      return true;
    case "ArrowRight":
      // The first press opens a closed folder and the next one steps into it. The step needs a
      // deeper row right below, which an empty folder or one still being read may not have.
      if (node.kind === "folder" && !isOpen) actions.toggle(node);
      else if (isOpen && (nodes[at + 1]?.level ?? 0) > node.level) moveTo(at + 1);
      return true;
    case "ArrowLeft": {
      // The parent is the nearest row above with a lower level. For levels 0, 1, 2, 2 and the last
      // row, that is index 1. At the top level there is none, and -1 leaves the focus where it is.
      const parent = nodes.slice(0, at).findLastIndex(({ level }) => level < node.level);
      if (node.kind === "folder" && isOpen) actions.toggle(node);
      else if (parent >= 0) moveTo(parent);
      return true;
    }
    case "Enter":
      actions.open(node);
      return true;
    case " ":
      if (node.kind === "folder") actions.toggle(node);
      else if (node.kind === "action") actions.open(node);
      else actions.select(node, { shiftKey: event.shiftKey, metaKey: false, ctrlKey: false, key: true });
      // Gives true so that the caller stops the page from scrolling on Space.
      return true;
    default:
      return false;
  }
}

/**
 * Defined outside the component, so the hook gets the same function on each render.
 */
function sameElement(tree: HTMLElement): HTMLElement {
  return tree;
}

/** What scrolls around the tree. */
function scrollerAround(tree: HTMLElement): HTMLElement | null {
  let around = tree.parentElement;
  // Stops at the nearest ancestor whose computed overflow lets it scroll, whether or not it has
  // anything to scroll now. Past the root element this ends with null.
  while (around && !/auto|scroll/.test(getComputedStyle(around).overflowY)) around = around.parentElement;
  return around;
}

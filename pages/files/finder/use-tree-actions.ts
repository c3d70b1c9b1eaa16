/*
 * Turns what is done to a tree row into a change of expansion, a navigation, a tab or a selection.
 * Expansion goes through the caller's `setOverrides`. Tabs, navigation and selection go to the
 * finder that `now` returns at the time of the call, so the memoized object needn't depend on the
 * finder's state.
 */
import { type Dispatch, type SetStateAction, useMemo } from "react";
import { useFinderNow } from "./finder-context.ts";
import { isPlainClick, type SelectEvent } from "./selection.ts";
import type { FileNode, FolderNode, TreeNode } from "./tree-nodes.ts";

export interface TreeActions {
  readonly toggle: (node: FolderNode) => void;
  /** Goes to a folder, opens a file or a skill, or does what the row offers. */
  readonly open: (node: TreeNode) => void;
  readonly select: (node: FolderNode | FileNode, event: SelectEvent) => void;
}

/** What people do in the tree. The object stays the same, so that rows needn't be drawn again for it. */
export function useTreeActions(
  setOverrides: Dispatch<SetStateAction<ReadonlyMap<string, boolean>>>,
): TreeActions {
  const now = useFinderNow();
  return useMemo(() => {
    // The map is copied because React takes the same map handed back for no change.
    const expand = (key: string, isExpanded: boolean): void =>
      setOverrides((before) => new Map(before).set(key, isExpanded));
    const actions: TreeActions = {
      toggle({ key, isExpanded, retry }) {
        if (retry) retry();
        else expand(key, !isExpanded);
      },
      open(node) {
        if (node.kind === "action") {
          if (!node.isBusy) node.run();
          return;
        }
        const { id: project, repositoryId } = node.place;
        if (node.kind === "file") now().openTab(node.file, repositoryId);
        else if (node.folder?.skill) {
          // Sets true rather than toggling, so a skill that is opened again stays unfolded beside
          // its tab.
          expand(node.key, true);
          now().openTab(node.folder, repositoryId);
        } else now().navigate({ project, folder: node.isPlace ? undefined : node.folder?.path });
      },
      select(node, event) {
        const entry = node.kind === "file" ? node.file : node.folder;
        const isPlace = node.kind === "folder" && node.isPlace;
        const id = isPlace ? node.place.id : entry?.id;
        if (id === undefined) return;
        // A place is selected by its own id with an empty repository id, an entry by its id within
        // its repository.
        const repositoryId = isPlace ? "" : node.place.repositoryId;
        now().change({ type: "press", repositoryId, id, event, items: node.siblings });
        if (!isPlace && entry?.skill && isPlainClick(event)) actions.open(node);
      },
    };
    return actions;
  }, [now, setOverrides]);
}

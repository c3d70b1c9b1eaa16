import { createContext, use } from "react";
import type { FileEntry } from "../client/file-entry.ts";
import type { FinderPlace } from "../client/places.ts";
import type { FileSelection, SelectEvent } from "./selection.ts";
import type { FinderStep } from "./use-finder-history.ts";

export interface FolderTreeProps {
  readonly workspaceId: string;
  readonly places: readonly FinderPlace[];
  /** The folder on screen. */
  readonly repositoryId: string;
  readonly folder: string;
  readonly hidden: boolean;
  readonly selection: FileSelection;
  /** The folder that would take what is dragged. */
  readonly over: string | undefined;
  readonly onSelect: (
    item: { readonly id: string },
    repositoryId: string,
    event: SelectEvent,
    items: readonly { readonly id: string }[],
  ) => void;
  readonly onOpenTab: (file: FileEntry, repositoryId: string) => void;
  readonly onNavigate: (step: FinderStep) => void;
}

interface FolderTreeState extends FolderTreeProps {
  /** What the person opened or closed, by key. */
  readonly overrides: ReadonlyMap<string, boolean>;
  readonly setExpanded: (key: string, isExpanded: boolean) => void;
  /** The key of the row that takes the focus. */
  readonly focused: string;
  readonly setFocused: (key: string) => void;
}

export const FolderTreeContext = createContext<FolderTreeState | undefined>(undefined);

export function useFolderTree(): FolderTreeState {
  const tree = use(FolderTreeContext);
  if (!tree) throw new Error("A folder tree's row is drawn outside FolderTree");
  return tree;
}

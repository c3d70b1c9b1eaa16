import { type Dispatch, type SetStateAction, useState } from "react";
import { parentPath } from "../client/path-names.ts";
import { emptySelection, type FileSelection } from "./selection.ts";

interface FinderSelection {
  readonly selection: FileSelection;
  readonly setSelection: Dispatch<SetStateAction<FileSelection>>;
  /** Goes along with files that went elsewhere, and leaves those that are gone (no new path). */
  readonly follow: (newPath: (path: string) => string | undefined) => void;
}

/** What is selected while a folder is on screen. */
export function useFinderSelection(folder: string): FinderSelection {
  const [selection, setSelection] = useState(emptySelection);
  const [selectedIn, setSelectedIn] = useState(folder);
  if (selectedIn !== folder) {
    setSelectedIn(folder);
    // Nothing that has gone out of sight may be deleted with what is selected next.
    const ids = [...selection.ids].filter((id) => parentPath(id) === folder);
    setSelection({ ...selection, ids: new Set(ids), anchor: undefined });
  }
  return {
    selection,
    setSelection,
    follow: (newPath) =>
      setSelection((before) => ({
        ...before,
        ids: new Set([...before.ids].flatMap((id) => newPath(id) ?? [])),
        anchor: before.anchor && newPath(before.anchor),
      })),
  };
}

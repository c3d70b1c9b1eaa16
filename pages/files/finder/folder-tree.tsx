import { type KeyboardEvent, useMemo, useRef, useState } from "react";
import { FolderTreeContext, type FolderTreeProps } from "./folder-tree-context.ts";
import { TreePlace } from "./tree-folders.tsx";

/** All places with their folders and files. It opens on the way to the folder on screen. */
export function FolderTree(props: FolderTreeProps) {
  const { places } = props;
  const tree = useRef<HTMLDivElement>(null);
  const [overrides, setOverrides] = useState<ReadonlyMap<string, boolean>>(new Map());
  const [focused, setFocused] = useState("");
  const value = useMemo(
    () => ({
      ...props,
      overrides,
      focused: focused || `${places[0]?.repositoryId}:/`,
      setExpanded: (key: string, isExpanded: boolean) =>
        setOverrides((before) => new Map(before).set(key, isExpanded)),
      setFocused,
    }),
    [props, overrides, focused, places],
  );
  const move = (event: KeyboardEvent): void => {
    const rows = [...(tree.current?.querySelectorAll<HTMLElement>('[role="treeitem"]') ?? [])];
    const at = rows.indexOf(document.activeElement as HTMLElement);
    if (at < 0) return;
    const target = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: rows.length - 1 }[event.key];
    if (target === undefined) return;
    event.preventDefault();
    rows[Math.min(rows.length - 1, Math.max(0, target))]!.focus();
  };
  return (
    <nav aria-label="Folders">
      <div ref={tree} role="tree" aria-label="Folders" aria-multiselectable tabIndex={-1} onKeyDown={move}>
        <FolderTreeContext value={value}>
          {places.map((place) => (
            <TreePlace key={place.id} place={place} />
          ))}
        </FolderTreeContext>
      </div>
    </nav>
  );
}

import { type DragEvent, useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import {
  dataTransferEntries,
  dragMarkers,
  type DroppedItem,
  filesDragType,
} from "~/pages/base/drag-types.ts";
import { dragImageFromPicture } from "~/pages/ui/drag-image.ts";
import type { FileEntry } from "../client/file-entry.ts";
import { planMoveInto } from "../client/moves.ts";
import { filesDragSetData } from "../client/drag/file-drag-source.ts";

interface DragOptions {
  readonly repositoryId: string;
  readonly canDrag: (entry: FileEntry) => boolean;
  /** What goes along when an entry is taken. */
  readonly itemsOf: (entry: FileEntry) => readonly string[];
  readonly canDrop: (folder: string) => boolean;
  readonly onMove: (paths: readonly string[], folder: string) => void;
  /** Absent where files from outside aren't taken. */
  readonly onUpload?: (items: readonly DroppedItem[], folder: string) => void;
}

/** Marks an element as a folder that takes what is dropped on it. */
const folderSelector = "[data-folder-path]";

/**
 * Lets files be dragged onto folders, and files from outside be dropped on them. The handlers go on one element
 * around everything; folders in it carry their path as `data-folder-path`.
 */
export function useFileDrags(options: DragOptions) {
  const latest = useRef(options);
  useLayoutEffect(() => {
    latest.current = options;
  });
  const [dragged, setDragged] = useState<readonly string[]>(none);
  /** The folder that would take the drop. */
  const [over, setOver] = useState<string>();
  const taken = useRef<readonly string[]>(none);
  useWindowGuard(() => {
    taken.current = none;
    setDragged(none);
    setOver(undefined);
  });

  const handlers = useMemo(() => {
    const accepts = (folder: string, data: DataTransfer): boolean => {
      const { repositoryId, canDrop, onUpload } = latest.current;
      if (!canDrop(folder)) return false;
      if (taken.current.length > 0) return planMoveInto(taken.current, folder).length > 0;
      const isOwn =
        data.types.includes(filesDragType(repositoryId)) && !data.types.includes(dragMarkers.staying);
      return isOwn || (onUpload !== undefined && data.types.includes("Files"));
    };
    /** The nearest folder around the pointer that takes the drop. */
    const folderOf = ({ target, dataTransfer }: DragEvent): string | undefined => {
      let element = target instanceof Element ? target.closest<HTMLElement>(folderSelector) : null;
      while (element) {
        const path = element.dataset["folderPath"]!;
        if (accepts(path, dataTransfer)) return path;
        element = element.parentElement?.closest<HTMLElement>(folderSelector) ?? null;
      }
      return undefined;
    };
    return {
      onDragOver(event: DragEvent) {
        const folder = folderOf(event);
        setOver(folder);
        if (folder === undefined) return;
        event.preventDefault();
        event.stopPropagation();
        const isMove = event.dataTransfer.types.includes(filesDragType(latest.current.repositoryId));
        event.dataTransfer.dropEffect = isMove ? "move" : "copy";
      },
      onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
        if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setOver(undefined);
      },
      onDrop(event: DragEvent) {
        const folder = folderOf(event);
        if (folder === undefined) return;
        event.preventDefault();
        event.stopPropagation();
        const { repositoryId, onMove, onUpload } = latest.current;
        const type = filesDragType(repositoryId);
        const paths = taken.current.length > 0 ? taken.current : pathsIn(event.dataTransfer.getData(type));
        taken.current = none;
        setDragged(none);
        setOver(undefined);
        if (event.dataTransfer.types.includes(type)) onMove(paths, folder);
        else onUpload?.(dataTransferEntries(event.dataTransfer), folder);
      },
    };
  }, []);

  const start = useMemo(
    () => (event: DragEvent, entry: FileEntry) => {
      const { repositoryId, canDrag, itemsOf } = latest.current;
      if (!canDrag(entry)) {
        event.preventDefault();
        return;
      }
      const paths = itemsOf(entry);
      event.dataTransfer.effectAllowed = "copyMove";
      filesDragSetData(event.dataTransfer, repositoryId, paths);
      dragImageFromPicture(event.nativeEvent);
      taken.current = paths;
      setDragged(paths);
    },
    [],
  );
  return { handlers, start, dragged, over };
}

const none: readonly string[] = [];

function pathsIn(data: string): readonly string[] {
  try {
    const paths: unknown = JSON.parse(data || "[]");
    return Array.isArray(paths) ? paths.filter((path) => typeof path === "string") : none;
  } catch {
    return none;
  }
}

/** Files dropped beside every folder would otherwise be opened by the window. */
function useWindowGuard(onEnd: () => void): void {
  const latest = useRef(onEnd);
  useLayoutEffect(() => {
    latest.current = onEnd;
  });
  useEffect(() => {
    const refuse = (event: globalThis.DragEvent): void => {
      if (event.defaultPrevented || !event.dataTransfer?.types.includes("Files")) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = "none";
    };
    const end = (): void => latest.current();
    window.addEventListener("dragover", refuse);
    window.addEventListener("drop", refuse);
    window.addEventListener("drop", end, true);
    window.addEventListener("dragend", end, true);
    return () => {
      window.removeEventListener("dragover", refuse);
      window.removeEventListener("drop", refuse);
      window.removeEventListener("drop", end, true);
      window.removeEventListener("dragend", end, true);
    };
  }, []);
}

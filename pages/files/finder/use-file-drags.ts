import { type DragEvent, useCallback, useEffect, useMemo, useRef, useState } from "react";
import {
  dataTransferEntries,
  draggedPaths,
  dragMarkers,
  type DroppedItem,
  filesDragType,
  pressedFileDragType,
} from "~/pages/base/drag-types.ts";
import { useLatest } from "~/pages/base/use-latest.ts";
import { type DragPoint, filesDragSetData } from "~/pages/repositories/drag/file-drag-source.ts";
import { refuseStrayFiles } from "~/pages/repositories/drag/refuse-stray-files.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { planMoveInto } from "~/pages/repositories/moves.ts";
import { hideDragImage } from "~/pages/ui/drag-image.ts";
import { folderPathsAround } from "./item-attributes.ts";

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

/** What is on its way, and where that began. */
interface Dragged {
  readonly file: FileEntry;
  readonly paths: readonly string[];
  readonly at: DragPoint;
}

/**
 * Lets files be dragged onto folders, and files from outside be dropped on them. The handlers go on one element
 * around everything; folders in it are marked with their path.
 */
export function useFileDrags(options: DragOptions) {
  const latest = useLatest(options);
  const [dragged, setDragged] = useState<Dragged>();
  /** The folder that would take the drop. */
  const [over, setOver] = useState<string>();
  const taken = useRef<readonly string[]>(none);
  useWindowGuard(() => {
    taken.current = none;
    setDragged(undefined);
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
    const folderOf = ({ target, dataTransfer }: DragEvent): string | undefined =>
      folderPathsAround(target).find((path) => accepts(path, dataTransfer));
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
        const paths =
          taken.current.length > 0 ? taken.current : draggedPaths(event.dataTransfer, repositoryId);
        taken.current = none;
        setDragged(undefined);
        setOver(undefined);
        if (event.dataTransfer.types.includes(type)) onMove(paths, folder);
        else onUpload?.(dataTransferEntries(event.dataTransfer), folder);
      },
    };
  }, [latest]);

  const start = useCallback(
    (event: DragEvent, entry: FileEntry) => {
      const { repositoryId, canDrag, itemsOf } = latest.current;
      if (!canDrag(entry)) {
        event.preventDefault();
        return;
      }
      const paths = itemsOf(entry);
      event.dataTransfer.effectAllowed = "copyMove";
      event.dataTransfer.setData(pressedFileDragType, entry.path);
      filesDragSetData(event.dataTransfer, repositoryId, paths);
      hideDragImage(event.dataTransfer);
      taken.current = paths;
      setDragged({ file: entry, paths, at: { x: event.clientX, y: event.clientY } });
    },
    [latest],
  );
  return { handlers, start, dragged, over };
}

const none: readonly string[] = [];

/** However a drag ends, it is over; files dropped beside every folder are opened by nobody. */
function useWindowGuard(onEnd: () => void): void {
  const latest = useLatest(onEnd);
  useEffect(() => {
    const end = new AbortController();
    const { signal } = end;
    // After the event: those who take the drop read what is being dragged.
    const over = (): void => void setTimeout(() => latest.current());
    refuseStrayFiles(signal);
    window.addEventListener("drop", over, { capture: true, signal });
    window.addEventListener("dragend", over, { capture: true, signal });
    return () => end.abort();
  }, [latest]);
}

import { textsOf } from "./records.ts";

// The kinds of data that drags between the parts of the app carry.

const filesPrefix = "application/x-zumo-files-";

/** Paths of one repository, as a JSON list. */
export function filesDragType(repositoryId: string): string {
  return filesPrefix + repositoryId;
}

export const dragMarkers = {
  /** None of the dragged files may be moved. */
  staying: `${filesPrefix}staying`,
  /** A dragged file is no longer what was shown. */
  changed: `${filesPrefix}changed`,
  /** The drag comes from inside a chat. */
  fromThread: "application/x-zumo-from-thread",
} as const;

/** The path of the one file under the pointer, where the drag comes from a list of files. */
export const pressedFileDragType = "application/x-zumo-file";

/** The paths that a drag carries. Whatever else calls itself so is left out. */
export function draggedPaths(data: DataTransfer, repositoryId: string): readonly string[] {
  try {
    return textsOf(JSON.parse(data.getData(filesDragType(repositoryId)) || "[]"));
  } catch {
    return [];
  }
}

/** One app of a repository, as JSON {id, name}. */
export function appDragType(repositoryId: string): string {
  return `application/x-zumo-app-${repositoryId}`;
}

/** What people drop or paste from outside: files, and folders as they are. */
export type DroppedItem = File | FileSystemDirectoryEntry;

/** Read this during the event; the data is gone afterwards. */
export function dataTransferEntries({ items }: DataTransfer): readonly DroppedItem[] {
  return [...items].flatMap((item) => {
    if (item.kind !== "file") return [];
    const entry = item.webkitGetAsEntry();
    return (entry?.isDirectory ? (entry as FileSystemDirectoryEntry) : item.getAsFile()) ?? [];
  });
}

import { composedName } from "~/packages/agreed/composed-name.ts";
import { WordedError } from "~/pages/api/errors.ts";
import type { DroppedItem } from "~/pages/base/drag-types.ts";
import { joinPath } from "../path-names.ts";

interface DroppedFile {
  readonly file: File | FileSystemFileEntry;
  /** The path of the folder it goes into. */
  readonly folder: string;
  /** What was dropped: the file itself, or the outermost folder around it. */
  readonly item: DroppedItem;
}

interface DroppedTree {
  /** Parents stand before their children. */
  readonly folders: readonly string[];
  readonly files: readonly DroppedFile[];
  readonly failed: readonly { readonly name: string; readonly cause: Error }[];
}

/** What systems keep in folders for themselves; the last is how a folder with a picture of its own looks on a Mac. */
const ignoredNames = /^(?:\.DS_Store|\._.*|\.Spotlight-V100|\.Trashes|\.fseventsd|Icon\r)$/;

/** Reads all that was dropped, with the place of each file under a folder. Fails only when it is aborted. */
export async function readDroppedEntries(
  items: readonly DroppedItem[],
  folder: string,
  signal: AbortSignal,
): Promise<DroppedTree> {
  const folders: string[] = [];
  const files: DroppedFile[] = [];
  const failed: { name: string; cause: Error }[] = [];

  async function readFolder(
    item: DroppedItem,
    directory: FileSystemDirectoryEntry,
    parent: string,
  ): Promise<void> {
    const name = composedName(directory.name);
    let children: readonly FileSystemEntry[];
    try {
      children = await childrenOf(directory, signal);
    } catch (cause) {
      signal.throwIfAborted();
      failed.push({
        name,
        cause: new WordedError(`The folder ${name} didn’t upload: it couldn’t be read.`, { cause }),
      });
      return;
    }
    const path = joinPath(parent, name);
    folders.push(path);
    for (const child of children) {
      if (ignoredNames.test(child.name)) continue;
      if (child.isDirectory) await readFolder(item, child as FileSystemDirectoryEntry, path);
      else files.push({ file: child as FileSystemFileEntry, folder: path, item });
    }
  }

  for (const item of items) {
    if (item instanceof File) files.push({ file: item, folder, item });
    else await readFolder(item, item, folder);
  }
  return { folders, files, failed };
}

export async function entryFile(entry: File | FileSystemFileEntry): Promise<File> {
  const file =
    entry instanceof File ? entry : await new Promise<File>((resolve, reject) => entry.file(resolve, reject));
  return fileNamed(composedName(file.name), file);
}

/** The file itself, or a copy with another name. */
export function fileNamed(name: string, file: File): File {
  return name === file.name ? file : new File([file], name, { type: file.type });
}

/** A reader gives its entries in batches, the last of which is empty. */
async function childrenOf(
  directory: FileSystemDirectoryEntry,
  signal: AbortSignal,
): Promise<readonly FileSystemEntry[]> {
  const reader = directory.createReader();
  const found: FileSystemEntry[] = [];
  for (;;) {
    signal.throwIfAborted();
    const batch = await new Promise<readonly FileSystemEntry[]>((resolve, reject) =>
      reader.readEntries(resolve, reject),
    );
    if (batch.length === 0) return found;
    found.push(...batch);
  }
}

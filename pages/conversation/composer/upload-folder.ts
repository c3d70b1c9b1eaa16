import type { RepositorySource } from "~/pages/repositories/branches.ts";
import type { Progress } from "~/pages/repositories/content-manifest.ts";
import { deleteEntry } from "~/pages/repositories/delete-entry.ts";
import { entryFile, fileNamed, readDroppedEntries } from "~/pages/repositories/drag/dropped-entries.ts";
import {
  attachmentsFolderName,
  createFolderUnique,
  ensureFolder,
  uniquePathInFolder,
} from "~/pages/repositories/folders.ts";
import { baseName, parentPath } from "~/pages/repositories/path-names.ts";
import { uploadPatiently } from "~/pages/repositories/retries.ts";
import { uploadFile } from "~/pages/repositories/upload-file.ts";

/** Copies a dropped folder among the attachments, whole or not at all, and gives its path. */
export async function uploadFolder(
  source: RepositorySource,
  folder: FileSystemDirectoryEntry,
  signal: AbortSignal,
  progress: Progress,
): Promise<string> {
  progress(`Uploading ${folder.name}…`);
  const { folders, files, failed } = await readDroppedEntries([folder], "/", signal);
  const [failure] = failed;
  if (failure) throw failure.cause;

  const attachments = await ensureFolder(source, "/", attachmentsFolderName, signal);
  const top = await createFolderUnique(source, attachments, safeName(folder.name), signal);
  /** Where each dropped folder has gone. */
  const places = new Map(folders.slice(0, 1).map((path) => [path, top]));
  const placeOf = (path: string): string => places.get(path) ?? top;
  try {
    for (const path of folders.slice(1)) {
      signal.throwIfAborted();
      const name = safeName(baseName(path));
      const parent = placeOf(parentPath(path));
      places.set(path, await uploadPatiently(() => createFolderUnique(source, parent, name, signal), signal));
    }
    for (const { file: entry, folder: path } of files) {
      signal.throwIfAborted();
      const place = placeOf(path);
      const file = await entryFile(entry);
      const free = () => uniquePathInFolder(source, place, safeName(file.name), signal);
      const name = baseName(await uploadPatiently(free, signal));
      await uploadPatiently(
        () => uploadFile(source, place, fileNamed(name, file), { signal, progress, isPatient: true }),
        signal,
      );
    }
  } catch (error) {
    await deleteEntry(source, top).catch(() => undefined);
    throw error;
  }
  return top;
}

/** Without the signs that separate folders on some systems. */
function safeName(name: string): string {
  return name.normalize("NFC").replace(/[\\:]/g, "-");
}

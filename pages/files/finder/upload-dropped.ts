import { NodeKind } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { isAlreadyExists } from "~/pages/api/errors.ts";
import type { DroppedItem } from "~/pages/base/drag-types.ts";
import { groupBy } from "~/pages/base/group-by.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import type { Progress } from "~/pages/repositories/content-manifest.ts";
import { entryFile, readDroppedEntries } from "~/pages/repositories/drag/dropped-entries.ts";
import { StaleWriteError } from "~/pages/repositories/edits.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { createFolder } from "~/pages/repositories/folders.ts";
import { findNode, resolveNode } from "~/pages/repositories/nodes.ts";
import { baseName, joinPath, numberedName, parentPath } from "~/pages/repositories/path-names.ts";
import { uploadPatiently } from "~/pages/repositories/retries.ts";
import { uploadFile } from "~/pages/repositories/upload-file.ts";
import { namesText } from "~/pages/repositories/uploads.ts";
import { canMakeLocalPicture } from "../pictures/decode-picture.ts";
import {
  createLocalPicture,
  keepLocalPicture,
  releaseLocalPicture,
  updateLocalPicture,
} from "../pictures/local-pictures.ts";

interface DroppedUpload {
  readonly signal: AbortSignal;
  readonly progress: Progress;
  /** Hears of each that is there, with everything in it. */
  readonly arrived?: (item: DroppedItem) => void;
  /** Files whose name is taken get another one instead of the place of what is there. */
  readonly keepsAll: boolean;
}

interface Running extends Pick<DroppedUpload, "signal" | "progress"> {
  /** Empty when the file may only be created. */
  readonly observed?: string;
}

interface Failure {
  readonly name: string;
  readonly cause: unknown;
}

/** Uploads files and folders one after another. What fails doesn't stop the rest; it is told of at the end. */
export async function uploadDroppedEntries(
  source: RepositorySource,
  items: readonly DroppedItem[],
  folder: string,
  { signal, progress, arrived, keepsAll }: DroppedUpload,
): Promise<void> {
  const tree = await readDroppedEntries(items, folder, signal);
  const failures: Failure[] = [...tree.failed];
  const missing = new Set<string>();
  const attempt = async (name: string, step: () => Promise<void>): Promise<boolean> => {
    try {
      await uploadPatiently(step, signal);
      return true;
    } catch (cause) {
      signal.throwIfAborted();
      failures.push({ name, cause });
      return false;
    }
  };
  for (const path of tree.folders) {
    const name = baseName(path);
    const isThere =
      !missing.has(parentPath(path)) && (await attempt(name, () => makeFolder(source, path, signal)));
    if (!isThere) missing.add(path);
  }
  const taken = new Set<string>();
  for (const [index, { file, folder: target, item }] of tree.files.entries()) {
    if (!missing.has(target)) {
      // Files of different folders may come with the same name; none may take the place of another.
      const key = sameNameKey(target, file.name);
      const isNew = keepsAll || taken.has(key);
      taken.add(key);
      await attempt(file.name, async () => {
        const own = await entryFile(file);
        if (isNew) await uploadBeside(source, target, own, taken, { signal, progress });
        else await uploadWithPicture(source, target, own, { signal, progress });
      });
    }
    if (tree.files[index + 1]?.item !== item) arrived?.(item);
  }

  const [first] = failures;
  if (first && failures.length === 1) throw first.cause;
  if (first) throw new Error(summaryOf(failures), { cause: first.cause });
}

/** One sentence for each reason, with the names of all that it kept back. */
export function summaryOf(failures: readonly Failure[]): string {
  return [...groupBy(failures, ({ cause }) => errorText(cause))]
    .map(([text, group]) => {
      const names = group.map(({ name }) => name);
      return names.length === 1 && text.includes(names[0]!)
        ? text
        : `${namesText(names)} didn’t upload. ${text}`;
    })
    .join(" ");
}

async function makeFolder(source: RepositorySource, path: string, signal: AbortSignal): Promise<void> {
  const name = baseName(path);
  try {
    await createFolder(source, parentPath(path), name, signal);
  } catch (error) {
    if (!isAlreadyExists(error)) throw error;
    const { kind } = await resolveNode(source, path, signal);
    if (kind !== NodeKind.DIRECTORY)
      throw new Error(`The folder ${name} didn’t upload: a file has its name.`, { cause: error });
  }
}

/** Equal for names that some systems take for the same. Whether one is free, the service says. */
function sameNameKey(folder: string, name: string): string {
  return joinPath(folder, name).normalize("NFC").toLowerCase();
}

/** Uploads a file under the first free name, and under the next one when somebody takes that meanwhile. */
async function uploadBeside(
  source: RepositorySource,
  folder: string,
  file: File,
  taken: Set<string>,
  running: Running,
): Promise<void> {
  for (let number = 1; ; number++) {
    const name = numberedName(file.name, number);
    if (await findNode(source, joinPath(folder, name), running.signal)) continue;
    taken.add(sameNameKey(folder, name));
    const named = number === 1 ? file : new File([file], name, { type: file.type });
    try {
      return await uploadWithPicture(source, folder, named, { ...running, observed: "" });
    } catch (error) {
      if (!(error instanceof StaleWriteError) && !isAlreadyExists(error)) throw error;
    }
  }
}

/** The person sees the picture at once, and until the service has made its own. */
async function uploadWithPicture(
  source: RepositorySource,
  folder: string,
  file: File,
  running: Running,
): Promise<void> {
  const picture = canMakeLocalPicture(file) ? createLocalPicture(file) : undefined;
  const repositoryId = source.repository.repoId;
  try {
    await uploadFile(source, folder, file, {
      ...running,
      isPatient: true,
      saved(admissionId, path) {
        if (!picture) return;
        updateLocalPicture(picture, { admissionId, repositoryId, path });
        keepLocalPicture(picture);
      },
    });
  } finally {
    if (picture) releaseLocalPicture(picture);
  }
}

import { isAlreadyExists } from "~/pages/api/errors.ts";
import type { DroppedItem } from "~/pages/base/drag-types.ts";
import { groupBy } from "~/pages/base/group-by.ts";
import type { RepositorySource } from "../client/branches.ts";
import { errorText } from "../client/errors.ts";
import type { Progress } from "../client/content-manifest.ts";
import { createFolder, uniquePathInFolder } from "../client/folders.ts";
import { resolveNode } from "../client/nodes.ts";
import { baseName, joinPath, parentPath } from "../client/path-names.ts";
import { uploadPatiently } from "../client/retries.ts";
import { uploadFile } from "../client/upload-file.ts";
import { entryFile, readDroppedEntries } from "../client/drag/dropped-entries.ts";
import { canMakeLocalPicture } from "../pictures/decode-picture.ts";
import {
  createLocalPicture,
  keepLocalPicture,
  releaseLocalPicture,
  updateLocalPicture,
} from "../pictures/local-pictures.ts";
import { NodeKind } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";

interface DroppedUpload {
  readonly signal: AbortSignal;
  readonly progress: Progress;
  /** Files whose name is taken get another one instead of the place of what is there. */
  readonly keepsAll: boolean;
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
  { signal, progress, keepsAll }: DroppedUpload,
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
  for (const { file, folder: target } of tree.files)
    if (!missing.has(target)) {
      const given = async (): Promise<File> => {
        const own = await entryFile(file);
        // Files of different folders may come with the same name; none may take the place of another.
        const isTaken = keepsAll || taken.has(sameNameKey(target, own.name));
        const free = isTaken ? await underFreeName(source, target, own, signal) : own;
        taken.add(sameNameKey(target, free.name));
        return free;
      };
      // Chosen only once: to a repeated upload, its own name would look taken.
      let named: File | undefined;
      await attempt(file.name, async () => {
        const own = (named = named ?? (await given()));
        await uploadWithPicture(source, target, own, { signal, progress });
      });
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

const mostNames = 5;

function namesText(names: readonly string[]): string {
  const shown =
    names.length > mostNames
      ? [...names.slice(0, mostNames - 1), `${names.length - mostNames + 1} more files`]
      : names;
  return new Intl.ListFormat("en", { type: "conjunction" }).format(shown);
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

async function underFreeName(
  source: RepositorySource,
  folder: string,
  file: File,
  signal: AbortSignal,
): Promise<File> {
  const name = baseName(await uniquePathInFolder(source, folder, file.name, signal));
  return name === file.name ? file : new File([file], name, { type: file.type });
}

/** The person sees the picture at once, and until the service has made its own. */
async function uploadWithPicture(
  source: RepositorySource,
  folder: string,
  file: File,
  running: Pick<DroppedUpload, "signal" | "progress">,
): Promise<void> {
  const picture = canMakeLocalPicture(file) ? createLocalPicture(file) : undefined;
  const repositoryId = source.repository.repoId ?? "";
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

import { isAlreadyExists } from "~/pages/api/errors.ts";
import type { RepositorySource } from "./branches.ts";
import { type FileEdit, nowNs } from "./edits.ts";
import { findNode, resolveNode } from "./nodes.ts";
import { joinPath, numberedName } from "./path-names.ts";
import { commitWanted } from "./unanswered.ts";

/** Holds what people attach to their messages. */
export const attachmentsFolderName = "Attachments";

export async function createFolder(
  source: RepositorySource,
  parentFolder: string,
  name: string,
  signal?: AbortSignal,
): Promise<void> {
  const prepare = async (): Promise<readonly FileEdit[]> => {
    const { nodeId } = await resolveNode(source, parentFolder, signal);
    const parent = { ref: { case: "nodeId", value: nodeId } } as const;
    return [{ edit: { case: "createDirectory", value: { parent, name, mtimeNs: nowNs() } } }];
  };
  const path = joinPath(parentFolder, name);
  const isThere = async (): Promise<boolean> => !!(await findNode(source, path, signal));
  await commitWanted(source, `create ${path}`, `Create ${name}`, prepare, isThere, signal);
}

/** Makes the folder unless it is there. */
export async function ensureFolder(
  source: RepositorySource,
  parentFolder: string,
  name: string,
  signal?: AbortSignal,
): Promise<string> {
  await createFolder(source, parentFolder, name, signal).catch((error: unknown) => {
    if (!isAlreadyExists(error)) throw error;
  });
  return joinPath(parentFolder, name);
}

/** Makes a new folder, under the first name that is free. */
export async function createFolderUnique(
  source: RepositorySource,
  parentFolder: string,
  name: string,
  signal?: AbortSignal,
): Promise<string> {
  for (let number = 1; ; number++) {
    const free = number === 1 ? name : `${name} ${number}`;
    try {
      await createFolder(source, parentFolder, free, signal);
      return joinPath(parentFolder, free);
    } catch (error) {
      if (!isAlreadyExists(error)) throw error;
    }
  }
}

export async function uniquePathInFolder(
  source: RepositorySource,
  folder: string,
  name: string,
  signal?: AbortSignal,
): Promise<string> {
  for (let number = 1; ; number++) {
    const path = joinPath(folder, numberedName(name, number));
    if (!(await findNode(source, path, signal))) return path;
  }
}

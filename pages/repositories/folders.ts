import { isAlreadyExists } from "~/pages/api/errors.ts";
import type { RepositorySource } from "./branches.ts";
import { nowNs } from "./edits.ts";
import { findNode, resolveNode } from "./nodes.ts";
import { joinPath, numberedName } from "./path-names.ts";
import { retryOnRetryAfter } from "./retries.ts";
import { commitPrepared, finishUnanswered } from "./unanswered.ts";

/** Holds what people attach to their messages. */
export const attachmentsFolderName = "Attachments";

export async function createFolder(
  source: RepositorySource,
  parentFolder: string,
  name: string,
  signal?: AbortSignal,
): Promise<void> {
  const path = joinPath(parentFolder, name);
  const wanted = `create ${path}`;
  // An earlier try may have made it and never heard so. Somebody may have removed it since, too.
  const earlier = await finishUnanswered(source, wanted, signal);
  if (earlier && (await retryOnRetryAfter(() => findNode(source, path, signal), signal))) return;
  const { nodeId } = await retryOnRetryAfter(() => resolveNode(source, parentFolder, signal), signal);
  const value = { parent: { ref: { case: "nodeId", value: nodeId } }, name, mtimeNs: nowNs() } as const;
  const edits = [{ edit: { case: "createDirectory", value } }] as const;
  await commitPrepared(source, wanted, `Create ${name}`, edits, signal);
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

/** The first path that is free, or that an earlier try took: `sent` is the content that it may have written there. */
export async function uniquePathInFolder(
  source: RepositorySource,
  folder: string,
  name: string,
  signal?: AbortSignal,
  sent: readonly string[] = [],
): Promise<string> {
  for (let number = 1; ; number++) {
    const path = joinPath(folder, numberedName(name, number));
    const node = await findNode(source, path, signal);
    if (!node || sent.includes(node.selection?.admissionId ?? "")) return path;
  }
}

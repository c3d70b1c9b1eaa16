import { Code, ConnectError } from "@connectrpc/connect";
import type { ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { fileClient } from "~/pages/api/clients/file.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import type { RepositorySource } from "./branches.ts";
import { type FileEntry, toFileEntry } from "./file-entry.ts";
import { statNode } from "./paths.ts";
import { selectorOf } from "./selectors.ts";

/** What the service has at a path. Fails with NotFound when that is nothing. */
export async function resolveNode(
  source: RepositorySource,
  path: string,
  signal?: AbortSignal,
  revisionId = "",
): Promise<ZmfsNode> {
  const { repository } = source;
  const selector = selectorOf(source, revisionId);
  const answer = await fileClient.resolvePath({ repository, selector, path }, { signal }).catch(orNothing);
  if (!answer?.entry) throw missing();
  return answer.entry;
}

/** The same for a file that is known by its id, wherever it is by now. */
export async function nodeOf(source: RepositorySource, nodeId: string): Promise<ZmfsNode> {
  const node = await statNode(source, nodeId);
  if (!node) throw missing();
  return node;
}

/** Like `resolveNode`, for callers to whom a missing file is an answer too. */
export async function findNode(
  source: RepositorySource,
  path: string,
  signal?: AbortSignal,
): Promise<ZmfsNode | undefined> {
  return resolveNode(source, path, signal).catch(orNothing);
}

export async function fetchFileEntry(
  source: RepositorySource,
  path: string,
  signal?: AbortSignal,
  revisionId = "",
): Promise<FileEntry> {
  const node = await resolveNode(source, path, signal, revisionId);
  return toFileEntry(source.repository.workspaceId, path, node);
}

function missing(): ConnectError {
  return new ConnectError("This file is no longer available.", Code.NotFound);
}

function orNothing(error: unknown): undefined {
  if (!isNotFound(error)) throw error;
}

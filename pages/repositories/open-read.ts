import type { ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { OpenReadResponse } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { fileClient } from "~/pages/api/clients/file.ts";
import { WordedError } from "~/pages/api/errors.ts";
import { untilAnswered } from "~/pages/api/repeat.ts";
import type { Repository } from "./branches.ts";
import { baseName } from "./path-names.ts";
import type { Selector } from "./selectors.ts";

type OpenedFile = OpenReadResponse & { readonly entry: ZmfsNode };

/** Finds the file at a path and opens it: its address, its content and the file itself. */
export async function openReadByPath(
  repository: Repository,
  selector: Selector,
  path: string,
  signal?: AbortSignal,
  /** The address is for saving the file. */
  download = false,
): Promise<OpenedFile> {
  const { entry } = await fileClient.resolvePath({ repository, selector, path }, { signal });
  if (!entry) throw new Error("The service answered without a file.");
  const { nodeId } = entry;
  const read = await fileClient.openRead({ repository, selector, nodeId, download }, { signal });
  return { ...read, entry };
}

/** Opens a file as it was, whatever it is called now. */
export async function openReadAtRevision(
  repository: Repository,
  revisionId: string,
  nodeId: string,
  signal?: AbortSignal,
): Promise<OpenReadResponse> {
  const selector = { at: { case: "revisionId", value: revisionId } } as const;
  return fileClient.openRead({ repository, selector, nodeId }, { signal });
}

/** The bytes of a file can't be had right now. */
export class RefusedBytes extends WordedError {}

/** For a query that reads bytes: it goes on until it has them, as others do until they are answered. */
export const untilRead = {
  retry: (failures: number, error: unknown): boolean =>
    error instanceof RefusedBytes || untilAnswered.retry(failures, error),
  retryDelay: (failures: number): number => untilAnswered.retryDelay(failures),
};

/** Reads an address that the service gave for the file at `path`. */
export async function fetchBytes(url: string, path: string, signal?: AbortSignal): Promise<Response> {
  const answer = await fetch(url, { credentials: "omit", redirect: "error", signal });
  if (!answer.ok) throw new RefusedBytes(`${baseName(path)} could not be read. Please try again.`);
  return answer;
}

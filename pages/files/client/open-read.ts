import type { MessageInitShape } from "@bufbuild/protobuf";
import type { ReadSelectorSchema, ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { OpenReadResponse } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { fileClient } from "~/pages/api/clients.ts";
import type { Repository } from "./branches.ts";

/** Finds the file at a path and opens it: its address, its content and the file itself. */
export async function openReadByPath(
  repository: Repository,
  selector: MessageInitShape<typeof ReadSelectorSchema>,
  path: string,
  signal: AbortSignal,
): Promise<OpenReadResponse & { readonly entry: ZmfsNode }> {
  const { entry } = await fileClient.resolvePath({ repository, selector, path }, { signal });
  if (!entry) throw new Error("The service answered without a file.");
  const { nodeId } = entry;
  return { ...(await fileClient.openRead({ repository, selector, nodeId }, { signal })), entry };
}

import { NodeKind } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { WordedError } from "~/pages/api/errors.ts";
import type { RepositorySource } from "./branches.ts";
import { ensureFolder } from "./folders.ts";
import { findNode } from "./nodes.ts";
import { baseName, joinPath } from "./path-names.ts";
import { uploadFile } from "./upload-file.ts";

interface WriteOptions {
  readonly signal?: AbortSignal;
  /** When another version is there than the observed one, both are kept. */
  readonly keepsBoth?: boolean | undefined;
}

/**
 * Writes a small text file and makes the folders that it lacks. `observed` is the admission id of what the person saw
 * last: the empty text for no file; without one, whatever is there is written over.
 */
export async function writeTextFile(
  source: RepositorySource,
  path: string,
  text: string,
  observed?: string,
  { signal, keepsBoth }: WriteOptions = {},
): Promise<string> {
  let folder = "/";
  for (const name of path.split("/").slice(1, -1)) {
    const next = joinPath(folder, name);
    const node = await findNode(source, next, signal);
    if (!node) await ensureFolder(source, folder, name, signal);
    else if (node.kind !== NodeKind.DIRECTORY) throw new WordedError(`${next} is not a folder.`);
    folder = next;
  }
  const file = new File([text], baseName(path), { type: "text/markdown" });
  const options = { ...(signal && { signal }), ...(observed !== undefined && { observed }), keepsBoth };
  return (await uploadFile(source, folder, file, options)).admissionId;
}

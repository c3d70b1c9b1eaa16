import { composedName } from "~/packages/agreed/composed-name.ts";
import type { Cloud } from "../cloud.ts";
import type { AdmissionRecord, NodeRecord, RepositoryRecord } from "../records.ts";
import { store } from "./contents.ts";
import { commit, fileId, nanoseconds } from "./repositories.ts";
import { nodeAtPath, treeAt } from "./tree.ts";

interface Options {
  /** Who is said to have made the file. */
  readonly personId: string;
  readonly message?: string | undefined;
}

/** Writes a file as the service itself does, with the folders on its way. */
export function putFile(
  cloud: Cloud,
  repository: RepositoryRecord,
  path: string,
  bytes: Uint8Array,
  { personId, message }: Options,
): AdmissionRecord {
  const admission = store(cloud, repository, bytes);
  const changes: Record<string, NodeRecord> = {};
  const names = composedName(path).split("/").filter(Boolean);
  let parentId = repository.rootId;
  for (const [index, name] of names.entries()) {
    const isFile = index === names.length - 1;
    const known = nodeAtPath(treeAt(repository), repository.rootId, names.slice(0, index + 1).join("/"));
    const id = known?.id ?? fileId();
    if (!known || isFile)
      changes[id] = {
        id,
        parentId,
        kind: isFile ? "file" : "directory",
        name,
        mtimeNs: nanoseconds(cloud.now()),
        admissionId: isFile ? admission.id : "",
      };
    parentId = id;
  }
  const name = names.at(-1)!;
  commit(cloud, repository, personId, message ?? `Upload ${name}`, changes);
  return admission;
}

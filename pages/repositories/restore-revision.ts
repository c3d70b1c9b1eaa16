import type { EditResult } from "~/packages/api/gen/zumo/zmfs/v1/edit_pb.ts";
import { EditOutcome } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { OpenReadResponse } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { isNotFound, WordedError } from "~/pages/api/errors.ts";
import type { RepositorySource } from "./branches.ts";
import { ConflictingWriteError, writeFileEdits } from "./edits.ts";
import { findNode } from "./nodes.ts";
import { openReadAtRevision, openReadByPath } from "./open-read.ts";
import { baseName } from "./path-names.ts";
import { selectorOf } from "./selectors.ts";
import { commitNoted, finishUnanswered } from "./unanswered.ts";
import { uploadOrSave } from "./upload.ts";

/** Writes what a file held at a revision as its newest version, also when the file is gone since. */
export async function restoreRevision(
  source: RepositorySource,
  revisionId: string,
  path: string,
  /** What the file was then, when it had another name. */
  nodeId?: string,
): Promise<void> {
  const name = baseName(path);
  const message = `Restore ${path}`;
  const wanted = `${message} ${revisionId}`;
  // An earlier press may have done it and never heard so. Somebody may have written the file since, too.
  const earlier = await finishUnanswered(source, wanted);
  if (earlier && (await isNewest(source, path, earlier))) return;

  const { length, chunks } = await readVersion(source, revisionId, path, nodeId).catch((cause: unknown) => {
    throw isNotFound(cause)
      ? new WordedError(`${name} was not among the files at this revision.`, { cause })
      : cause;
  });
  const editsFor = await writeFileEdits(source, path);
  const result = await uploadOrSave({
    source,
    // The service still holds these bytes, so nothing is sent.
    manifest: { totalLength: length, chunks },
    name,
    commit: (content, request) => commitNoted(source, wanted, { message, edits: editsFor(content), request }),
  });
  if (result.outcome === EditOutcome.COMMITTED_WITH_CONFLICT)
    throw new ConflictingWriteError(
      `${name} changed while it was restored; both versions are kept as a conflict.`,
      result,
    );
}

async function isNewest(source: RepositorySource, path: string, { admitted }: EditResult): Promise<boolean> {
  const node = await findNode(source, path);
  return !!node && admitted.some(({ admissionId }) => admissionId === node.selection?.admissionId);
}

function readVersion(
  source: RepositorySource,
  revisionId: string,
  path: string,
  nodeId: string | undefined,
): Promise<OpenReadResponse> {
  const { repository } = source;
  return nodeId
    ? openReadAtRevision(repository, revisionId, nodeId)
    : openReadByPath(repository, selectorOf(source, revisionId), path);
}

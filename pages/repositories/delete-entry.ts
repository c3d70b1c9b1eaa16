import { Code, ConnectError } from "@connectrpc/connect";
import { EditOutcome, type ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { WordedError } from "~/pages/api/errors.ts";
import type { RepositorySource } from "./branches.ts";
import { findNode } from "./nodes.ts";
import { baseName } from "./path-names.ts";
import { statNode } from "./paths.ts";
import { retryOnRetryAfter } from "./retries.ts";
import { commitPrepared } from "./unanswered.ts";

/**
 * Deletes a file, or a folder with everything in it. With what the person saw last, only while it is still that. What is
 * gone already is as it was wanted.
 */
export async function deleteEntry(source: RepositorySource, path: string, seen?: ZmfsNode): Promise<void> {
  const name = baseName(path);
  const changed = () => new WordedError(`${name} changed since you saw it. Refresh and try again.`);
  const node = await retryOnRetryAfter(() => findNode(source, path));
  if (!node) {
    if (seen && (await retryOnRetryAfter(() => statNode(source, seen.nodeId))))
      throw new WordedError(`${name} was moved since you saw it. Refresh and try again.`);
    return;
  }
  const { nodeId, parentNodeId, selection } = node;
  const expectedAdmissionId = selection?.admissionId ?? "";
  if (seen && (seen.nodeId !== nodeId || (seen.selection?.admissionId ?? "") !== expectedAdmissionId))
    throw changed();
  const value = { nodeId, parentId: parentNodeId, name, recursive: true, expectedAdmissionId };
  const message = `Delete ${path}`;
  try {
    // The file is there, so that no earlier try can have done this.
    const { outcome } = await commitPrepared(source, message, message, [{ edit: { case: "delete", value } }]);
    // Somebody wrote it in the same moment: the service keeps it.
    if (outcome === EditOutcome.COMMITTED_WITH_CONFLICT) throw changed();
  } catch (cause) {
    if (!(cause instanceof ConnectError)) throw cause;
    if (cause.code === Code.ResourceExhausted)
      throw new WordedError(
        `${name} holds too many items to delete at once. Delete some of the folders in it first.`,
        { cause },
      );
    if (/^[A-Z_]+:/.test(cause.rawMessage))
      throw new WordedError(`${name} couldn’t be deleted. Try again.`, { cause });
    throw cause;
  }
}

import { Code, ConnectError } from "@connectrpc/connect";
import type { RepositorySource } from "./branches.ts";
import { findNode } from "./nodes.ts";
import { baseName } from "./path-names.ts";
import { retryOnRetryAfter } from "./retries.ts";
import { commitWanted } from "./unanswered.ts";

/**
 * Deletes a file, or a folder with everything in it. With what the person saw last, only while it is still that. What is
 * gone already is as it was wanted.
 */
export async function deleteEntry(source: RepositorySource, path: string, observed?: string): Promise<void> {
  const name = baseName(path);
  const node = await retryOnRetryAfter(() => findNode(source, path));
  if (!node) return;
  const { nodeId, parentNodeId, selection } = node;
  const expectedAdmissionId = selection?.admissionId ?? "";
  if (observed !== undefined && observed !== expectedAdmissionId)
    throw new Error(`${name} changed since you saw it. Refresh and try again.`);
  const value = { nodeId, parentId: parentNodeId, name, recursive: true, expectedAdmissionId };
  try {
    await commitWanted(source, `delete ${path}`, `Delete ${path}`, async () => [
      { edit: { case: "delete", value } },
    ]);
  } catch (cause) {
    if (!(cause instanceof ConnectError)) throw cause;
    if (cause.code === Code.ResourceExhausted)
      throw new Error(
        `${name} holds too many items to delete at once. Delete some of the folders in it first.`,
        { cause },
      );
    if (/^[A-Z_]+:/.test(cause.rawMessage))
      throw new Error(`${name} couldn’t be deleted. Try again.`, { cause });
    throw cause;
  }
}

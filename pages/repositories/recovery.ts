import { listedAtOnce } from "~/packages/agreed/limits.ts";
import type { DeletedEntry, Recovery } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { versionClient } from "~/pages/api/clients/version.ts";
import { allPages } from "./all-pages.ts";
import type { RepositorySource } from "./branches.ts";
import { withRetryRequest } from "./retries.ts";

const recoveredAtOnce = 10_000;

/** What was deleted from then on, as long as the service keeps it. */
export async function listDeletedSince(
  { repository, branchId }: RepositorySource,
  sinceNs: bigint,
  signal?: AbortSignal,
): Promise<readonly DeletedEntry[]> {
  return allPages(
    (pageToken) =>
      versionClient.listDeleted(
        { repository, branchId, sinceNs, pageSize: listedAtOnce, pageToken },
        { signal },
      ),
    ({ entries }) => entries,
  );
}

/** Tells what would become of each, without bringing anything back. */
export async function previewRecoverAll(
  { repository, branchId }: RepositorySource,
  deleted: readonly DeletedEntry[],
  signal?: AbortSignal,
): Promise<readonly Recovery[]> {
  const recoveries: Recovery[] = [];
  for (const records of recoveryBatches(deleted))
    recoveries.push(
      ...(await versionClient.previewRecover({ repository, branchId, records }, { signal })).recoveries,
    );
  return recoveries;
}

/** Brings back what was deleted, and replaces nothing. The message is what people read in the history. */
export async function recoverAll(
  { repository, branchId }: RepositorySource,
  deleted: readonly DeletedEntry[],
  message: string,
): Promise<readonly Recovery[]> {
  const recoveries: Recovery[] = [];
  for (const records of recoveryBatches(deleted)) {
    const answer = await withRetryRequest(repository, (request) =>
      versionClient.recover({ repository, branchId, request, records, message }),
    );
    recoveries.push(...answer.recoveries);
  }
  return recoveries;
}

/** Folders come back before what lies in them. */
function recoveryBatches(deleted: readonly DeletedEntry[]) {
  const records = deleted
    .toSorted((one, other) => one.path.split("/").length - other.path.split("/").length)
    .map(({ deletedAtNs, entry }) => ({ deletedAtNs, nodeId: entry?.nodeId ?? "" }));
  return Array.from({ length: Math.ceil(records.length / recoveredAtOnce) }, (_, index) =>
    records.slice(index * recoveredAtOnce, (index + 1) * recoveredAtOnce),
  );
}

import { Code } from "@connectrpc/connect";
import { planOf } from "~/packages/samples/plans.ts";
import { billingOf } from "../billing/ledger.ts";
import type { Cloud } from "../cloud.ts";
import type { RepositoryRecord } from "../records.ts";
import { refusal } from "../refusal.ts";

/** What the organization's plan has room for. */
export function storageLimitBytes(cloud: Cloud, organizationId: string): number {
  return planOf(billingOf(cloud, organizationId).plan).storageGigabytes * 1024 ** 3;
}

/** What the files of a workspace take up; bytes held by several files count once. */
export function usedBytes(cloud: Cloud, workspaceId: string): number {
  const repositoryIds = new Set(
    cloud.state.repositories.filter((one) => one.workspaceId === workspaceId).map((one) => one.id),
  );
  const contents = new Map(
    Object.values(cloud.state.admissions)
      .filter((one) => one.state === "ready" && repositoryIds.has(one.repositoryId))
      .map((one) => [one.contentId, one.length]),
  );
  return [...contents.values()].reduce((sum, length) => sum + length, 0);
}

/** Refuses an upload that the organization has no room for. */
export function checkRoom(cloud: Cloud, repository: RepositoryRecord, length: number): void {
  const { state } = cloud;
  const organizationId = state.workspaces.find((one) => one.id === repository.workspaceId)?.organizationId;
  if (!organizationId) return;
  const used = state.workspaces
    .filter((one) => one.organizationId === organizationId)
    .reduce((sum, one) => sum + usedBytes(cloud, one.id), 0);
  if (used + length > storageLimitBytes(cloud, organizationId))
    throw refusal(Code.ResourceExhausted, "QUOTA_EXHAUSTED: the organization’s storage is full", {
      errorCode: "storage_full",
    });
}

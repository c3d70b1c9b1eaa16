/*
 * Adds up the stored bytes of an organization's workspaces and sets them beside its limit.
 * memberOf runs first, before anything is counted.
 */
import type { ServiceImpl } from "@connectrpc/connect";
import type { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { memberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { storageLimitBytes, usedBytes } from "../files/storage.ts";

export function storageMethods(
  cloud: Cloud,
): Pick<ServiceImpl<typeof OrganizationService>, "getStorageUsage"> {
  return {
    getStorageUsage({ organizationId }, context) {
      memberOf(cloud, context, organizationId);
      const workspaces = cloud.state.workspaces
        .filter((one) => one.organizationId === organizationId)
        .map(({ id, name }) => ({ workspaceId: id, name, usedBytes: BigInt(usedBytes(cloud, id)) }));
      // The total is summed from the same figures the list shows, so the two agree; without
      // workspaces it is 0n.
      return {
        organization: {
          usedBytes: workspaces.reduce((sum, one) => sum + one.usedBytes, 0n),
          limitBytes: BigInt(storageLimitBytes(cloud, organizationId)),
        },
        workspaces,
      };
    },
  };
}

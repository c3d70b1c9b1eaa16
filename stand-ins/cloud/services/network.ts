/*
 * Lets the admins of an organization list, add and revoke the hosts in its networkGrants. The
 * methods get the organization from adminOf and change that record directly, then announce the
 * change through cloud.changed. A typed host is normalized, checked and compared with the present
 * grants, in that order.
 */
import { randomUUID } from "node:crypto";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import type { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { adminOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { refusal } from "../refusal.ts";

type NetworkMethods = Pick<
  ServiceImpl<typeof OrganizationService>,
  "listNetworkGrants" | "addNetworkGrant" | "revokeNetworkGrant"
>;

/** The hosts that an organization lets commands reach. */
export function networkMethods(cloud: Cloud): NetworkMethods {
  return {
    listNetworkGrants({ organizationId }, context) {
      const { organization } = adminOf(cloud, context, organizationId);
      return {
        grants: organization.networkGrants.map(({ id, host, spaceId, grantedBy }) => ({
          id,
          host,
          spaceId,
          grantedByName: cloud.state.people.find((one) => one.id === grantedBy)?.name,
        })),
      };
    },

    addNetworkGrant({ organizationId, host: typed }, context) {
      const { organization, person } = adminOf(cloud, context, organizationId);
      // Has to come before both checks: checkHost accepts lower case only, and duplicates are
      // found by exact comparison. " Example.com " and "example.com" thus end up as one grant.
      const host = typed.trim().toLowerCase();
      checkHost(host);
      // Only a grant without a space counts as a duplicate. Adding the host again succeeds
      // quietly.
      if (organization.networkGrants.some((one) => one.host === host && !one.spaceId)) return {};
      organization.networkGrants.push({ id: randomUUID(), host, spaceId: "", grantedBy: person.id });
      cloud.changed();
      return {};
    },

    revokeNetworkGrant({ organizationId, grantId }, context) {
      const { organization } = adminOf(cloud, context, organizationId);
      if (!organization.networkGrants.some((one) => one.id === grantId))
        throw refusal(Code.NotFound, "This host was removed already.");
      organization.networkGrants = organization.networkGrants.filter((one) => one.id !== grantId);
      cloud.changed();
      return {};
    },
  };
}

/** Accepts a host name with an optional port, or a wildcard for everything below a domain. */
function checkHost(host: string): void {
  const [name = "", port] = host.split(":");
  const labels = name.replace(/^\*\./, "").split(".");
  const isName =
    labels.length >= 2 &&
    name.length <= 253 &&
    labels.every((label) => /^[a-z0-9]([a-z0-9-]{0,61}[a-z0-9])?$/.test(label)) &&
    !/^\d+$/.test(labels.at(-1)!);
  const isPort =
    port === undefined || (/^\d{1,5}$/.test(port) && Number(port) >= 1 && Number(port) <= 65_535);
  if (!isName || !isPort || host.split(":").length > 2)
    throw refusal(Code.InvalidArgument, "Enter a host such as example.com or *.example.com.");
}

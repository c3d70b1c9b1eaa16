import type { UpdateOrganizationRequest } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";

type OrganizationChange = Partial<
  Pick<UpdateOrganizationRequest, "name" | "slug" | "removeImage" | "commandInternet">
>;

/** The last change of each organization that was asked for. */
const lastChanges = new Map<string, Promise<unknown>>();

/**
 * Changes an organization's record, one change after another. The service takes the record's name along with any of
 * them, so it is asked for the one that holds right then: another admin may just have changed it. The same goes for the handle
 * beside a new name.
 */
export function updateOrganization(organizationId: string, change: OrganizationChange): Promise<void> {
  const before = lastChanges.get(organizationId) ?? Promise.resolve();
  const sent = before.then(async () => {
    // Past the cache: there, this answer would undo what shows of changes that still wait.
    const { organizations } = await organizationClient.listOrganizations({});
    const { name, slug } = organizations.find(({ id }) => id === organizationId) ?? {};
    await organizationClient.updateOrganization({
      organizationId,
      name,
      ...(change.name !== undefined && { slug }),
      ...change,
    });
  });
  const settled = sent
    .catch(() => {})
    .finally(() => {
      if (lastChanges.get(organizationId) === settled) lastChanges.delete(organizationId);
    });
  lastChanges.set(organizationId, settled);
  return sent;
}

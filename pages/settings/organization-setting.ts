/*
 * Ties one field of an organization's record to useInstantSetting, with the cached list of
 * organizations as the place where the value lives. It supplies how to read the field, how to
 * write it into a copy of the list and what to tell when a change fails. The keys of names limit
 * which fields can be used.
 */
import type {
  ListOrganizationsResponse,
  Organization,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { useInstantSetting } from "~/pages/api/instant-setting.ts";
import { organizationsQuery } from "~/pages/api/queries.ts";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";

/** What each is called where its section doesn't show. */
const names = { approvalMode: "Approvals", commandInternet: "Internet access" } as const;

/** A choice in an organization's record, which the list of organizations holds. */
export function useOrganizationSetting<Field extends keyof typeof names>(
  organizationId: string,
  field: Field,
  send: (value: Organization[Field]) => Promise<unknown>,
) {
  const tellLate = useLateFailure();
  return useInstantSetting<ListOrganizationsResponse, Organization[Field]>({
    queryKey: organizationsQuery.queryKey,
    name: `${field} ${organizationId}`,
    // Gives undefined when the organization isn't in the list.
    get: ({ organizations }) => organizations.find(({ id }) => id === organizationId)?.[field],
    set: (list, value) => ({
      ...list,
      organizations: list.organizations.map((one) =>
        one.id === organizationId ? { ...one, [field]: value } : one,
      ),
    }),
    send,
    // Names the setting in the message, for example "Approvals didn’t change", so that it can be
    // understood away from its section.
    onBack: (error) => tellLate(`${names[field]} didn’t change`, error),
  });
}

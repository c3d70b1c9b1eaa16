import type { ListProviderKeysResponse } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { useInstantSetting } from "~/pages/api/instant-setting.ts";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";
import { providerKeysQuery } from "./queries.ts";

/** The order in which the service tries the organization's keys, as the ids of their providers. */
export function useKeyOrder(organizationId: string) {
  const tellLate = useLateFailure();
  return useInstantSetting<ListProviderKeysResponse, readonly string[]>({
    queryKey: providerKeysQuery(organizationId).queryKey,
    name: "order",
    get: ({ keys }) => keys.map(({ provider }) => provider),
    set(list, providers) {
      // A key that was added meanwhile stands last.
      const placeOf = (provider: string) => providers.indexOf(provider) + 1 || providers.length + 1;
      return {
        ...list,
        keys: list.keys.toSorted((one, other) => placeOf(one.provider) - placeOf(other.provider)),
      };
    },
    send: (providers) => organizationClient.orderProviderKeys({ organizationId, providers: [...providers] }),
    onBack: (error) => tellLate("The order of your keys didn’t change", error),
  });
}

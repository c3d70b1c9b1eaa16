import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { ProviderKey } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { providerKeysQuery } from "./queries.ts";

interface NewOrder {
  readonly providers: readonly string[];
  /** What is said once the service has taken it. */
  readonly text: string;
}

/** Changes the order of the organization's keys. It shows at once; several changes go out one after another. */
export function useKeyOrder(organizationId: string, onMoved: (text: string) => void) {
  const queries = useQueryClient();
  const { queryKey } = providerKeysQuery(organizationId);
  const mutationKey = ["provider-order", organizationId];
  const arrange = (change: (keys: readonly ProviderKey[]) => ProviderKey[]) =>
    queries.setQueryData(queryKey, (list) => list && { ...list, keys: change(list.keys) });
  return useMutation({
    mutationKey,
    scope: { id: `provider-order-${organizationId}` },
    async onMutate({ providers }: NewOrder) {
      await queries.cancelQueries({ queryKey });
      const before = queries.getQueryData(queryKey)?.keys.map(({ provider }) => provider) ?? [];
      arrange((keys) => providers.flatMap((id) => keys.filter(({ provider }) => provider === id)));
      return before;
    },
    mutationFn: ({ providers }) =>
      organizationClient.orderProviderKeys({ organizationId, providers: [...providers] }),
    onSuccess: (_answer, { text }) => onMoved(text),
    onError(_error, _order, before = []) {
      const placeOf = ({ provider }: ProviderKey) => before.indexOf(provider) + 1 || before.length + 1;
      arrange((keys) => keys.toSorted((one, other) => placeOf(one) - placeOf(other)));
    },
    onSettled() {
      // An answer between two changes would undo the later one on the screen.
      if (queries.isMutating({ mutationKey }) === 1) void queries.invalidateQueries({ queryKey });
    },
  });
}

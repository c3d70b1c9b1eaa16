import { queryOptions, useQuery } from "@tanstack/react-query";
import { billingClient } from "./clients/billing.ts";
import { walletClient } from "./clients/wallet.ts";
import { sessionQuery } from "./queries.ts";
import { queryKeys } from "./query-keys.ts";

export function useActiveOrganizationId(): string {
  const { data = "" } = useQuery({
    ...sessionQuery,
    select: ({ activeOrganizationId }) => activeOrganizationId,
  });
  return data;
}

export function billingQuery(organizationId: string) {
  return queryOptions({
    queryKey: queryKeys.billing(organizationId),
    queryFn: ({ signal }) => billingClient.getBilling({ organizationId }, { signal }),
    enabled: organizationId !== "",
  });
}

export function walletQuery(organizationId: string) {
  return queryOptions({
    queryKey: queryKeys.wallet(organizationId),
    queryFn: ({ signal }) => walletClient.getWallet({ organizationId }, { signal }),
    enabled: organizationId !== "",
    retry: false,
  });
}

/*
 * Describes how to fetch and cache an organization's billing and wallet. Both wait until the
 * organization's id is known, and pass on the signal that cancels them.
 */
import { queryOptions } from "@tanstack/react-query";
import { billingClient } from "./clients/billing.ts";
import { walletClient } from "./clients/wallet.ts";
import { queryKeys } from "./query-keys.ts";

export function billingQuery(organizationId: string) {
  return queryOptions({
    queryKey: queryKeys.billing(organizationId),
    queryFn: ({ signal }) => billingClient.getBilling({ organizationId }, { signal }),
    enabled: organizationId !== "",
  });
}

/**
 * A failed read of the wallet counts at once, without further tries.
 */
export function walletQuery(organizationId: string) {
  return queryOptions({
    queryKey: queryKeys.wallet(organizationId),
    queryFn: ({ signal }) => walletClient.getWallet({ organizationId }, { signal }),
    enabled: organizationId !== "",
    retry: false,
  });
}

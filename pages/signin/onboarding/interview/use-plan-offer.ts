/*
 * Loads the plans that a new organization can buy and opens the checkout for the chosen one. The
 * paywall recorded when the offering was shown is kept and passed on to the checkout, which ties
 * the purchase to what the person saw.
 */
import { useMutation, useQuery } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { OfferingPlacement } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import { BillingStore, type Offering } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { type Paywall, trackPaywallShown } from "~/pages/base/analytics/analytics.ts";
import { openCheckout } from "~/pages/base/open-checkout.ts";
import type { OfferedPlan } from "./offered-plans.ts";

const placement = OfferingPlacement.ONBOARDING;
const againMs = 5000;

/** What a new organization can buy; nothing without one. */
export function useNewcomerOffering(organizationId: string): Offering | undefined {
  const { data } = useQuery({
    queryKey: queryKeys.offering(organizationId, placement),
    queryFn: ({ signal }) =>
      billingClient.getOffering({ placement, organizationId, store: BillingStore.STRIPE }, { signal }),
    enabled: !!organizationId,
    // After a failure the query is tried again every five seconds, and the first success ends
    // that. A plan can thus still be offered later in the interview.
    refetchInterval: ({ state }) => (state.status === "error" ? againMs : false),
  });
  return data?.offering;
}

interface CheckoutOptions {
  readonly organizationId: string;
  /** What is on screen for the person to choose from. */
  readonly shown: Offering | undefined;
}

/** Pays for a first plan in the browser. */
export function useCheckout({ organizationId, shown }: CheckoutOptions) {
  // Held in a ref because the offering is no longer passed in once the question is answered, while
  // a checkout may still need the paywall.
  const paywall = useRef<Paywall>(undefined);
  useEffect(() => {
    // The assignment happens only while the ref is empty, so an offering that is refetched or
    // shown again isn't tracked twice.
    if (shown) paywall.current ??= trackPaywallShown(placement, shown);
  }, [shown]);
  return useMutation({
    mutationFn: ({ plan, product }: OfferedPlan) =>
      openCheckout({ organizationId, placement, product, plan, paywall: paywall.current }),
  });
}

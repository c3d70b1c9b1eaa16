import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { OfferingPlacement, PurchaseOutcome } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import type { Offering, Plan } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { type Paywall, trackPaywallShown } from "~/pages/base/analytics/analytics.ts";
import { openCheckout, recorded } from "~/pages/base/open-checkout.ts";
import type { PendingCheckout, PendingUpgrade } from "./plan-rules.ts";

const placement = OfferingPlacement.SETTINGS;

interface Choice {
  readonly product: string;
  readonly plan: Plan;
}

interface PlanPurchase {
  readonly organizationId: string;
  /** What is on offer, while it shows. */
  readonly offering: Offering | undefined;
  readonly currentCredits: bigint;
  readonly onPaying: (checkout: PendingCheckout) => void;
  readonly onUpgrading: (upgrade: PendingUpgrade) => void;
  /** A smaller plan was chosen, which starts later. */
  readonly onScheduled: () => void;
}

/** The two ways to another plan: a first checkout, and a change of what is paid for already. */
export function usePlanPurchase(purchase: PlanPurchase) {
  const { organizationId, offering, currentCredits, onPaying, onUpgrading, onScheduled } = purchase;
  const queries = useQueryClient();
  const paywall = useRef<Paywall>(undefined);
  useEffect(() => {
    paywall.current = offering && trackPaywallShown(placement, offering);
  }, [offering]);

  const checkout = useMutation({
    async mutationFn({ plan, product }: Choice): Promise<PendingCheckout> {
      const { url, opened, expiresAt } = await openCheckout({
        ...{ organizationId, placement, product, plan },
        paywall: paywall.current,
      });
      return { plan, url, opened, expires: expiresAt ? timestampDate(expiresAt) : new Date() };
    },
    onSuccess: onPaying,
  });
  const change = useMutation({
    async mutationFn({ plan, product }: Choice) {
      const isUpgrade = plan.creditMicros > currentCredits;
      const { pendingUntil } = await recorded(
        { product, plan, paywall: isUpgrade ? paywall.current : undefined },
        billingClient.changePlan({ organizationId, product, placement }),
        ({ invoiceUrl }) => (invoiceUrl ? PurchaseOutcome.REDIRECTED : PurchaseOutcome.COMPLETED),
      );
      if (isUpgrade) onUpgrading({ plan, until: pendingUntil && timestampDate(pendingUntil) });
      await queries.invalidateQueries({ queryKey: queryKeys.billing(organizationId) });
      if (!isUpgrade) onScheduled();
    },
  });
  return { checkout, change };
}

import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { OfferingPlacement, PurchaseOutcome } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import type { Offering, Plan } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { billingClient } from "~/pages/api/clients.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { type Paywall, trackPaywallShown, trackPurchaseStarted } from "~/pages/base/analytics/analytics.ts";
import { openExternalUrl } from "~/pages/platform/media.ts";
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
  const track = ({ product, plan }: Choice) =>
    paywall.current ? trackPurchaseStarted(paywall.current, product, plan) : () => {};

  const checkout = useMutation({
    async mutationFn(choice: Choice): Promise<PendingCheckout> {
      const { plan, product } = choice;
      const end = track(choice);
      const { url, expiresAt } = await ended(
        billingClient.createCheckout({ organizationId, product, placement }),
        end,
        () => PurchaseOutcome.REDIRECTED,
      );
      const opened = await openExternalUrl(() => url);
      return { plan, url, opened, expires: expiresAt ? timestampDate(expiresAt) : new Date() };
    },
    onSuccess: onPaying,
  });
  const change = useMutation({
    async mutationFn(choice: Choice) {
      const { plan, product } = choice;
      const isUpgrade = plan.creditMicros > currentCredits;
      const end = isUpgrade ? track(choice) : () => {};
      const { pendingUntil } = await ended(
        billingClient.changePlan({ organizationId, product, placement }),
        end,
        ({ invoiceUrl }) => (invoiceUrl ? PurchaseOutcome.REDIRECTED : PurchaseOutcome.COMPLETED),
      );
      if (isUpgrade) onUpgrading({ plan, until: pendingUntil && timestampDate(pendingUntil) });
      await queries.invalidateQueries({ queryKey: queryKeys.billing(organizationId) });
      if (!isUpgrade) onScheduled();
    },
  });
  return { checkout, change };
}

/** Records how a call ended, and passes its answer on. */
async function ended<Answer>(
  call: Promise<Answer>,
  end: (outcome: PurchaseOutcome) => void,
  outcomeOf: (answer: Answer) => PurchaseOutcome,
): Promise<Answer> {
  try {
    const answer = await call;
    end(outcomeOf(answer));
    return answer;
  } catch (error) {
    end(PurchaseOutcome.FAILED);
    throw error;
  }
}

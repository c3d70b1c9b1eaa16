import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { OfferingPlacement, PurchaseOutcome } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import type { ChangePlanResponse, Offering, Plan } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { billingQuery } from "~/pages/api/credits.ts";
import { isConnectionLost } from "~/pages/api/repeat.ts";
import { type Paywall, trackPaywallShown } from "~/pages/base/analytics/analytics.ts";
import { openCheckout, recorded } from "~/pages/base/open-checkout.ts";
import { paymentPollMs } from "./payment-waiting.tsx";
import { type AwaitedPlan, isBilledHere, planLanded } from "./plan-rules.ts";
import { useDeadline } from "./use-deadline.ts";

const placement = OfferingPlacement.SETTINGS;

interface Choice {
  readonly product: string;
  readonly plan: Plan;
}

interface PlanPaymentOptions {
  readonly organizationId: string;
  readonly offering: Offering | undefined;
  /** The page's address asks for the plans. */
  readonly isAsked: boolean;
  readonly onClose: () => void;
}

export type PlanPayment = ReturnType<typeof usePlanPayment>;

/** Owns a change of the organization's plan, from the choice until the plan is there. */
export function usePlanPayment({ organizationId, offering, isAsked, onClose }: PlanPaymentOptions) {
  const queries = useQueryClient();
  const [isChosen, setChosen] = useState(false);
  const isOpen = isChosen || isAsked;
  const [awaited, setAwaited] = useState<AwaitedPlan>();
  const [hasClosed, setClosed] = useState(false);
  const { data: billing } = useQuery({
    ...billingQuery(organizationId),
    refetchInterval: ({ state: { data } }) => (awaited && !planLanded(awaited, data) ? paymentPollMs : false),
  });
  const isPaid = !!awaited && planLanded(awaited, billing);
  useDeadline(isPaid ? undefined : awaited?.until, () => {
    setClosed(!!awaited?.checkout);
    setAwaited(undefined);
  });

  const paywall = useRef<Paywall>(undefined);
  useEffect(() => {
    paywall.current = isOpen && offering ? trackPaywallShown(placement, offering) : undefined;
  }, [isOpen, offering]);

  const isBilled = !!billing && isBilledHere(billing);
  const attempt = useRef<AbortController>(undefined);
  const close = () => {
    attempt.current?.abort();
    // A change goes on without the dialog; forgotten, it could be sent a second time.
    if (!isBilled || !purchase.isPending) purchase.reset();
    setChosen(false);
    onClose();
  };
  const checkout = async ({ plan, product }: Choice) => {
    const { signal } = (attempt.current = new AbortController());
    const { url, opened, expiresAt } = await openCheckout(
      { organizationId, placement, product, plan, paywall: paywall.current },
      signal,
    );
    const until = expiresAt ? timestampDate(expiresAt) : new Date();
    if (!signal.aborted) setAwaited({ plan, until, checkout: { url, opened } });
  };
  const change = async ({ plan, product }: Choice) => {
    const current = billing?.plans.find(({ id }) => id === billing.plan);
    const isUpgrade = plan.creditMicros > (current?.creditMicros ?? 0n);
    const { pendingUntil } = await recorded(
      { product, plan, paywall: isUpgrade ? paywall.current : undefined },
      changePlan(organizationId, { plan, product }),
      ({ invoiceUrl }) => (invoiceUrl ? PurchaseOutcome.REDIRECTED : PurchaseOutcome.COMPLETED),
    );
    if (isUpgrade) {
      setAwaited({ plan, until: pendingUntil && timestampDate(pendingUntil) });
      // The service has taken it, so whoever closed the dialog meanwhile sees what is to be paid.
      setChosen(true);
    }
    await queries.invalidateQueries({ queryKey: billingQuery(organizationId).queryKey });
    // A smaller plan starts later.
    if (!isUpgrade) close();
  };
  const purchase = useMutation({
    mutationFn: (choice: Choice) => (isBilled ? change(choice) : checkout(choice)),
    // The plan may have changed and its answer got lost.
    onError: () => queries.invalidateQueries({ queryKey: billingQuery(organizationId).queryKey }),
  });
  return {
    isOpen,
    open: () => {
      setChosen(true);
      void queries.invalidateQueries({ queryKey: billingQuery(organizationId).queryKey });
    },
    close,
    /** For when the dialog has faded away: what it showed stays until then. */
    forget: () => {
      setAwaited(undefined);
      setClosed(false);
    },
    choose: (choice: Choice) => {
      setClosed(false);
      purchase.mutate(choice);
    },
    /** The plan that is being chosen right now. */
    submitting: purchase.isPending ? purchase.variables.plan.id : undefined,
    error: purchase.error,
    awaited,
    isPaid,
    /** The last checkout closed before its plan came. */
    hasClosed,
  };
}

/** When the answer got lost, the organization's billing tells whether the change was made. */
async function changePlan(
  organizationId: string,
  { plan, product }: Choice,
): Promise<Pick<ChangePlanResponse, "invoiceUrl" | "pendingUntil">> {
  try {
    return await billingClient.changePlan({ organizationId, product, placement });
  } catch (error) {
    if (!isConnectionLost(error)) throw error;
    const billing = await billingClient.getBilling({ organizationId });
    if ((billing.pendingPlan || billing.nextPlan || billing.plan) !== plan.id) throw error;
    return { invoiceUrl: billing.pendingInvoiceUrl };
  }
}

import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { OfferingPlacement, PurchaseOutcome } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import type {
  ChangePlanResponse,
  GetBillingResponse,
  Offering,
  Plan,
} from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { billingQuery } from "~/pages/api/credits.ts";
import { isConnectionLost } from "~/pages/api/errors.ts";
import { type Paywall, trackPaywallShown } from "~/pages/base/analytics/analytics.ts";
import { openCheckout, recorded } from "~/pages/base/open-checkout.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { type AwaitedPlan, isBilledHere, planLanded } from "./plan-rules.ts";
import { checkoutEnd, usePayment } from "./use-payment.ts";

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
  const isHere = useIsHere();
  const query = billingQuery(organizationId);
  /** What the person last wanted of the dialog. Otherwise it opens by itself when there is something to be paid. */
  const [wantsOpen, setWantsOpen] = useState<boolean>();
  const payment = usePayment({
    about: ["plan", organizationId],
    query,
    hasArrived: planLanded,
    isShown: true,
    lateText: ({ plan }) => `You’re on ${plan.name}`,
    async begin(choice: Choice, signal): Promise<AwaitedPlan | undefined> {
      const latest = await queries.fetchQuery({ ...query, staleTime: 0 });
      signal.throwIfAborted();
      return isBilledHere(latest) ? change(choice, latest) : checkout(choice, signal);
    },
  });
  const { data: billing, awaited, submitting } = payment;
  /** It goes on without the dialog; forgotten, it could be sent a second time. */
  const isChanging = !!submitting && !!billing && isBilledHere(billing);
  const isOpen = wantsOpen ?? (isAsked || awaited !== undefined);

  const paywall = useRef<Paywall>(undefined);
  useEffect(() => {
    paywall.current = isOpen && offering ? trackPaywallShown(placement, offering) : undefined;
  }, [isOpen, offering]);

  const close = (): void => {
    if (!isChanging) payment.giveUp();
    setWantsOpen(false);
    onClose();
  };
  const refresh = () => queries.invalidateQueries({ queryKey: query.queryKey });
  const checkout = async ({ plan, product }: Choice, signal: AbortSignal): Promise<AwaitedPlan> => {
    const { url, opened, expiresAt } = await openCheckout(
      { organizationId, placement, product, plan, paywall: paywall.current },
      signal,
    );
    return { plan, until: checkoutEnd(expiresAt), checkout: { url, opened } };
  };
  const change = async (
    { plan, product }: Choice,
    latest: GetBillingResponse,
  ): Promise<AwaitedPlan | undefined> => {
    const planOf = (planId: string) => latest.plans.find(({ id }) => id === planId);
    const isUpgrade = plan.creditMicros > (planOf(latest.plan)?.creditMicros ?? 0n);
    // Another admin, or a press whose answer got lost, may have led to an invoice already.
    const pending = latest.pendingInvoiceUrl ? planOf(latest.pendingPlan) : undefined;
    if (isUpgrade && pending) return { plan: pending, until: undefined };
    const { pendingUntil } = await recorded(
      { product, plan, paywall: isUpgrade ? paywall.current : undefined },
      changePlan(organizationId, { plan, product }),
      ({ invoiceUrl }) => (invoiceUrl ? PurchaseOutcome.REDIRECTED : PurchaseOutcome.COMPLETED),
    );
    const isRead = refresh();
    if (isUpgrade) return { plan, until: pendingUntil && timestampDate(pendingUntil) };
    // A smaller plan starts later.
    await isRead;
    if (isHere.current) close();
    return undefined;
  };
  return {
    isOpen,
    open: () => {
      setWantsOpen(true);
      void refresh();
    },
    close,
    /** For when the dialog has faded away: what it showed stays until then. */
    forget: () => {
      if (!isChanging) payment.forget();
      setWantsOpen(undefined);
    },
    choose: async (choice: Choice) => {
      // The plan may have changed and its answer got lost.
      if (!(await payment.start(choice))) void refresh();
    },
    /** The plan that is being chosen right now. */
    submitting: submitting?.plan.id,
    error: payment.error,
    awaited,
    isPaid: payment.isPaid,
    /** The last checkout closed before its plan came. */
    hasClosed: payment.hasClosed,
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

import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { OfferingPlacement, PurchaseOutcome } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import type {
  ChangePlanResponse,
  GetBillingResponse,
  Offering,
  Plan,
} from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { billingQuery } from "~/pages/api/credits.ts";
import { errorMessage, isConnectionLost, WordedError } from "~/pages/api/errors.ts";
import { type Paywall, trackPaywallShown } from "~/pages/base/analytics/analytics.ts";
import { openCheckout, recorded } from "~/pages/base/open-checkout.ts";
import type { AwaitedPlan } from "./payments.ts";
import { isBilledHere } from "./plan-rules.ts";
import { checkoutEnd, usePayment } from "./use-payment.ts";

const placement = OfferingPlacement.SETTINGS;
/** How long an invoice can be paid that doesn't say so. */
const longestInvoiceMs = 24 * 60 * 60_000;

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
  const query = billingQuery(organizationId);
  const refresh = () => queries.invalidateQueries({ queryKey: query.queryKey });
  const paywall = useRef<Paywall>(undefined);

  const awaited = ({ id, name }: Plan) =>
    ({ kind: "plan", organizationId, plan: { id, name }, known: [] }) as const;
  const checkout = async ({ plan, product }: Choice, signal: AbortSignal): Promise<AwaitedPlan> => {
    const { url, opened, expiresAt } = await openCheckout(
      { organizationId, placement, product, plan, paywall: paywall.current },
      signal,
    );
    return { ...awaited(plan), until: checkoutEnd(expiresAt), checkout: { url, opened } };
  };
  const change = async (
    { plan, product }: Choice,
    latest: GetBillingResponse,
  ): Promise<AwaitedPlan | undefined> => {
    const planOf = (planId: string) => latest.plans.find(({ id }) => id === planId);
    const isUpgrade = plan.creditMicros > (planOf(latest.plan)?.creditMicros ?? 0n);
    // Another admin, or a press whose answer got lost, may have led to an invoice already.
    const pending = latest.pendingInvoiceUrl ? planOf(latest.pendingPlan) : undefined;
    if (isUpgrade && pending) return { ...awaited(pending), until: Date.now() + longestInvoiceMs };
    const { pendingUntil } = await recorded(
      { product, plan, paywall: isUpgrade ? paywall.current : undefined },
      changePlan(organizationId, { plan, product }),
      ({ invoiceUrl }) => (invoiceUrl ? PurchaseOutcome.REDIRECTED : PurchaseOutcome.COMPLETED),
    );
    const refreshed = refresh();
    if (isUpgrade)
      return {
        ...awaited(plan),
        until: pendingUntil ? checkoutEnd(pendingUntil) : Date.now() + longestInvoiceMs,
      };
    // A smaller plan starts later.
    await refreshed;
    return undefined;
  };
  const payment = usePayment({
    kind: "plan",
    organizationId,
    failureText: "Your plan didn’t change",
    doubtText: "It isn’t known yet whether your plan changed",
    opensItself: (isAwaited) => isAsked || isAwaited,
    onClose,
    async begin(choice: Choice, { signal, commit }) {
      const latest = await queries.fetchQuery({ ...query, staleTime: 0 });
      signal.throwIfAborted();
      if (!isBilledHere(latest)) return checkout(choice, signal);
      commit();
      return change(choice, latest);
    },
  });
  const { isOpen } = payment;
  useEffect(() => {
    paywall.current = isOpen && offering ? trackPaywallShown(placement, offering) : undefined;
  }, [isOpen, offering]);
  return {
    ...payment,
    open: () => {
      payment.open();
      void refresh();
    },
    choose: async (choice: Choice) => {
      // The plan may have changed and its answer got lost.
      if (!(await payment.start(choice))) void refresh();
    },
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
    if ((billing.pendingPlan || billing.nextPlan || billing.plan) !== plan.id)
      throw new WordedError(errorMessage(error), { cause: error });
    return { invoiceUrl: billing.pendingInvoiceUrl };
  }
}

/*
 * Tells what plan an organization has and what it can buy, and opens the pages where it pays.
 * Members may read, while purchases and changes need an admin. A purchase only opens a checkout in
 * the ledger and returns the address of its page; no method here puts a bought plan or credits in
 * force. A move to a lower plan needs no payment and is noted for the end of the period.
 */
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { OfferingPlacement } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import {
  type BillingService,
  BillingStore,
  PlanUnavailableReason,
} from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { offeredCards, packMessage, planMessage } from "~/packages/samples/plan-messages.ts";
import { isHigher, packs, type PlanDetails, planOf, plans } from "~/packages/samples/plans.ts";
import { billingOf, isFirstPlan, openCheckout, payableCheckout } from "../billing/ledger.ts";
import { adminOf, memberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { refusal } from "../refusal.ts";

export function billingService(cloud: Cloud): ServiceImpl<typeof BillingService> {
  const pageOf = (checkoutId: string) => `${cloud.origin()}/checkout/${checkoutId}`;
  return {
    getBilling({ organizationId }, context) {
      const { member } = memberOf(cloud, context, organizationId);
      const billing = billingOf(cloud, organizationId);
      const isPaid = billing.plan !== "free";
      // These are the two conditions that createTopUp enforces, so packs are shown just to those
      // who can buy them.
      const canBuyCredit = isPaid && member.role === "admin";
      // Without a payable checkout for the pending plan, the invoice address below stays
      // undefined.
      const invoice = payableCheckout(cloud, organizationId, billing.pendingPlan);
      return {
        plan: billing.plan,
        store: isPaid ? BillingStore.STRIPE : BillingStore.UNSPECIFIED,
        plans: plans.map((plan) => planMessage(plan, isFirstPlan(billing))),
        pendingPlan: billing.pendingPlan,
        pendingInvoiceUrl: invoice && pageOf(invoice.id),
        nextPlan: billing.nextPlan,
        nextPlanAt: billing.nextPlan ? timestampFromMs(billing.periodEndsAt) : undefined,
        canBuyCredit,
        packs: canBuyCredit ? packs.map(packMessage) : [],
      };
    },

    getOffering({ organizationId, placement }, context) {
      const { member } = memberOf(cloud, context, organizationId);
      const billing = billingOf(cloud, organizationId);
      const current = billing.plan;
      // UNSPECIFIED means that nothing stands in the way. The role is checked first, so a member
      // sees ADMINS_ONLY on each card. For an admin on "pro", "starter" is NOT_HIGHER, except in
      // the settings, where moving down is offered as well.
      const unavailable = (plan: PlanDetails) => {
        if (member.role !== "admin") return PlanUnavailableReason.ADMINS_ONLY;
        const isOfferedLower = placement === OfferingPlacement.SETTINGS || current === "free";
        return isOfferedLower || isHigher(plan.id, current)
          ? PlanUnavailableReason.UNSPECIFIED
          : PlanUnavailableReason.NOT_HIGHER;
      };
      return {
        offering: {
          id: "standard",
          packs: packs.map(packMessage),
          cards: offeredCards(unavailable, isFirstPlan(billing)),
        },
      };
    },

    createCheckout({ organizationId, product }, context) {
      adminOf(cloud, context, organizationId);
      const { plan } = billingOf(cloud, organizationId);
      // A product passes only if planOf returns a plan with that very id, and only if it is above
      // the current one. Moving down goes through changePlan.
      if (planOf(product).id !== product || !isHigher(product, plan))
        throw refusal(Code.InvalidArgument, "This plan can’t be bought. Choose another one.");
      const { id, expiresAt } = openCheckout(cloud, organizationId, product);
      return { url: pageOf(id), expiresAt: timestampFromMs(expiresAt) };
    },

    createPortalSession({ organizationId }, context) {
      adminOf(cloud, context, organizationId);
      if (billingOf(cloud, organizationId).plan === "free")
        throw refusal(Code.FailedPrecondition, "There is nothing to manage yet. Choose a plan first.");
      return { url: `${cloud.origin()}/billing-portal` };
    },

    changePlan({ organizationId, product }, context) {
      adminOf(cloud, context, organizationId);
      const billing = billingOf(cloud, organizationId);
      // An organization on the free plan has nothing to change from. Its first plan is bought
      // through createCheckout.
      if (billing.plan === "free" || planOf(product).id !== product)
        throw refusal(Code.FailedPrecondition, "This plan can’t be changed to. Choose another one.");
      if (isHigher(product, billing.plan)) {
        // The current plan stays untouched here. The new one is pending for as long as its
        // checkout can be paid, which is why pendingUntil takes over the checkout's expiry.
        const { id, expiresAt } = openCheckout(cloud, organizationId, product);
        billing.pendingPlan = product;
        billing.pendingUntil = expiresAt;
        return { invoiceUrl: pageOf(id), pendingUntil: timestampFromMs(expiresAt) };
      }
      // Choosing the plan one has takes back a change that was due later.
      billing.nextPlan = product === billing.plan ? "" : product;
      cloud.changed("billing");
      return {};
    },

    createTopUp({ organizationId, product }, context) {
      adminOf(cloud, context, organizationId);
      // An unknown pack and a free plan get the same refusal, before any checkout is opened.
      if (!packs.some((one) => one.product === product) || billingOf(cloud, organizationId).plan === "free")
        throw refusal(Code.FailedPrecondition, "Credits can be bought on a paid plan.");
      const { id, expiresAt } = openCheckout(cloud, organizationId, product);
      return { url: pageOf(id), expiresAt: timestampFromMs(expiresAt) };
    },
  };
}

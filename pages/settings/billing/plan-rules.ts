import { timestampDate } from "@bufbuild/protobuf/wkt";
import {
  BillingStore,
  PlanUnavailableReason,
  type GetBillingResponse,
  type OfferingPackage,
  type Plan,
} from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { formatShortDate } from "~/pages/ui/format.ts";

/** A checkout for a first paid plan that was opened, and whose payment is awaited. */
export interface PendingCheckout {
  readonly plan: Plan;
  readonly url: string;
  readonly expires: Date;
  /** The browser opened it. */
  readonly opened: boolean;
}

/** An accepted move to a bigger plan whose payment is awaited. */
export interface PendingUpgrade {
  readonly plan: Plan;
  readonly until: Date | undefined;
}

export function planLanded({ plan }: Pick<PendingCheckout, "plan">, billing: GetBillingResponse): boolean {
  return billing.plan === plan.id && billing.store === BillingStore.STRIPE;
}

/** What is going on with the plan, in the order of what matters most. */
export function planStatusLine({ paid }: Plan, billing: GetBillingResponse): string {
  const { endsAt, nextPlanAt, store } = billing;
  const nameOf = (id: string) => billing.plans.find((plan) => plan.id === id)?.name;
  const pending = nameOf(billing.pendingPlan);
  const next = nameOf(billing.nextPlan);
  if (endsAt) return `Ends ${formatShortDate(timestampDate(endsAt))}, then Free`;
  if (pending) return `Moves to ${pending} once its payment is confirmed`;
  if (next && nextPlanAt) return `Moves to ${next} on ${formatShortDate(timestampDate(nextPlanAt))}`;
  if (store === BillingStore.STRIPE) return "Billed monthly";
  if (store === BillingStore.APP_STORE) return "Through the App Store";
  return paid ? "Free from Zumo" : "";
}

/** Why some plans can't be chosen here; empty when all can. */
export function planChangeHint(packages: readonly OfferingPackage[], isAdmin: boolean): string {
  const reasons = packages.filter(({ purchasable }) => !purchasable).map(({ unavailable }) => unavailable);
  const isElsewhere = reasons.includes(PlanUnavailableReason.BILLED_ELSEWHERE);
  if (reasons.includes(PlanUnavailableReason.ADMINS_ONLY) || (isElsewhere && !isAdmin))
    return "Ask an admin to change it";
  if (reasons.some((reason) => reason !== PlanUnavailableReason.BILLED_ELSEWHERE))
    return "Some plans can’t be bought right now";
  return isElsewhere ? "Change it in Zumo for iPhone" : "";
}

export function canChangePlan(
  billing: GetBillingResponse,
  packages: readonly OfferingPackage[],
  isAdmin: boolean,
): boolean {
  const purchasable = packages.filter((one) => one.purchasable);
  switch (billing.store) {
    case BillingStore.STRIPE: {
      const isWaiting = isPlanKnown(billing, billing.pendingPlan) && billing.pendingInvoiceUrl !== "";
      const isOtherOffered = purchasable.some(
        ({ plan }) => plan && plan.priceMicros > 0n && plan.id !== billing.plan,
      );
      return ((isAdmin && billing.nextPlan !== "") || isOtherOffered) && !isWaiting;
    }
    case BillingStore.APP_STORE:
      return false;
    case BillingStore.UNSPECIFIED:
    default:
      return purchasable.length > 0;
  }
}

/** A bigger plan can be had right now. */
export function canUpgrade(billing: GetBillingResponse, packages: readonly OfferingPackage[]): boolean {
  const current = billing.plans.find(({ id }) => id === billing.plan);
  return (
    !!current &&
    !isPlanKnown(billing, billing.pendingPlan) &&
    packages.some(
      ({ purchasable, plan }) =>
        purchasable && plan && plan.priceMicros > 0n && plan.creditMicros > current.creditMicros,
    )
  );
}

export function isPlanKnown({ plans }: GetBillingResponse, planId: string): boolean {
  return plans.some(({ id }) => id === planId);
}

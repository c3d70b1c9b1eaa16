import { timestampDate } from "@bufbuild/protobuf/wkt";
import {
  BillingStore,
  PlanUnavailableReason,
  type GetBillingResponse,
  type OfferingPackage,
  type Plan,
} from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { formatShortDate } from "~/pages/ui/format.ts";
import type { AwaitedPlan } from "./payments.ts";

/** What the organization could change to. */
export interface PlanOffer {
  readonly packages: readonly OfferingPackage[];
  /** The prices didn't load, so that nothing counts as purchasable. Whoever may change the plan can try again. */
  readonly isUnavailable: boolean;
}

export function isBilledHere({ store }: GetBillingResponse): boolean {
  return store === BillingStore.STRIPE;
}

/** The awaited plan's id, once the organization has it. A first plan has a checkout, a bigger one an invoice. */
export function arrivedPlan(
  { plan, checkout, known }: AwaitedPlan,
  billing: GetBillingResponse | undefined,
): string | undefined {
  const isThere = billing?.plan === plan.id && (!checkout || isBilledHere(billing));
  return isThere && !known.includes(plan.id) ? plan.id : undefined;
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
  { packages, isUnavailable }: PlanOffer,
  isAdmin: boolean,
): boolean {
  const purchasable = packages.filter((one) => one.purchasable);
  const mayRetry = isAdmin && isUnavailable;
  switch (billing.store) {
    case BillingStore.STRIPE: {
      const isWaiting = isPlanKnown(billing, billing.pendingPlan) && billing.pendingInvoiceUrl !== "";
      const isOtherOffered = purchasable.some(
        ({ plan }) => plan && plan.priceMicros > 0n && plan.id !== billing.plan,
      );
      return ((isAdmin && billing.nextPlan !== "") || isOtherOffered || mayRetry) && !isWaiting;
    }
    case BillingStore.APP_STORE:
      return false;
    case BillingStore.UNSPECIFIED:
    default:
      return purchasable.length > 0 || mayRetry;
  }
}

interface PlanAction {
  readonly label: string;
  /** What the button does to the plan, for those who don't see which it stands under. Without it, it can't be pressed. */
  readonly prefix?: string;
}

/** What a plan's button says to an organization with this billing. */
export function planAction(plan: Plan, billing: GetBillingResponse): PlanAction {
  const { nextPlan, nextPlanAt } = billing;
  const isDue = nextPlan !== "" && !!nextPlanAt;
  const isCurrent = plan.id === billing.plan;
  if (isDue && plan.id === nextPlan) return { label: `From ${formatShortDate(timestampDate(nextPlanAt))}` };
  if (isCurrent && !isDue) return { label: "Current plan" };
  if (!isBilledHere(billing)) return { label: "Choose", prefix: "Choose" };
  if (isCurrent) return { label: "Keep", prefix: "Keep" };
  const current = billing.plans.find(({ id }) => id === billing.plan);
  if (plan.creditMicros > (current?.creditMicros ?? 0n)) return { label: "Upgrade", prefix: "Upgrade to" };
  return { label: "Switch", prefix: "Switch to" };
}

/** A bigger plan can be had right now. */
export function canUpgrade(billing: GetBillingResponse, offer: PlanOffer, isAdmin: boolean): boolean {
  const current = billing.plans.find(({ id }) => id === billing.plan);
  if (!current || isPlanKnown(billing, billing.pendingPlan)) return false;
  const isBigger = (plan: Plan | undefined) => !!plan && plan.creditMicros > current.creditMicros;
  return (
    offer.packages.some(({ purchasable, plan }) => purchasable && isBigger(plan) && plan!.priceMicros > 0n) ||
    (offer.isUnavailable && canChangePlan(billing, offer, isAdmin) && billing.plans.some(isBigger))
  );
}

export function isPlanKnown({ plans }: GetBillingResponse, planId: string): boolean {
  return plans.some(({ id }) => id === planId);
}

import { randomUUID } from "node:crypto";
import { introduction, isHigher, microsPerCredit, packs, planOf } from "~/packages/samples/plans.ts";
import type { Cloud } from "../cloud.ts";
import type { BillingRecord, CheckoutRecord, UsageRecord } from "../records.ts";

const dayMs = 24 * 60 * 60_000;
const monthMs = 30 * dayMs;
const yearMs = 365 * dayMs;
const checkoutLifeMs = 60 * 60_000;

/** An organization's plan and balance as they stand now. */
export function billingOf(cloud: Cloud, organizationId: string): BillingRecord {
  const billing = (cloud.state.billing[organizationId] ??= {
    plan: "free",
    pendingPlan: "",
    pendingUntil: 0,
    nextPlan: "",
    periodEndsAt: cloud.now() + monthMs,
    usedMicros: 0,
    debtMicros: 0,
    grants: [],
    activity: [],
    asks: [],
    usage: [],
  });
  if (billing.pendingPlan && billing.pendingUntil <= cloud.now()) billing.pendingPlan = "";
  while (billing.periodEndsAt <= cloud.now()) {
    billing.periodEndsAt += monthMs;
    if (billing.plan !== "free") {
      if (billing.nextPlan) billing.plan = billing.nextPlan;
      billing.usedMicros = billing.plan === "free" ? (billing.freeUsedMicros ??= 0) : 0;
    }
    billing.nextPlan = "";
  }
  for (const grant of billing.grants)
    if (grant.expiresAt <= cloud.now() && grant.remainingMicros > 0) {
      addActivity(cloud, billing, "expiry", grant.source, grant.remainingMicros, grant.id);
      grant.remainingMicros = 0;
    }
  return billing;
}

/** Whether a plan that is bought now is the organization's first paid one. */
export function isFirstPlan({ plan, freeUsedMicros }: BillingRecord): boolean {
  return plan === "free" && freeUsedMicros === undefined;
}

/** What the plan gives each month, and the free one once. */
export function allowanceMicros(billing: BillingRecord): number {
  const { credits, bonusCredits } = planOf(billing.plan);
  return (credits + bonusCredits) * microsPerCredit;
}

/** May be negative: work that ran over is paid by the next credits. */
export function balanceMicros(billing: BillingRecord): number {
  const extra = billing.grants.reduce((sum, grant) => sum + grant.remainingMicros, 0);
  return allowanceMicros(billing) - billing.usedMicros + extra - billing.debtMicros;
}

/** Pays for work: first from the plan's credits, then from bought ones, the oldest first. */
export function spend(cloud: Cloud, organizationId: string, usage: Omit<UsageRecord, "at">): void {
  const billing = billingOf(cloud, organizationId);
  billing.usage.push({ ...usage, at: cloud.now() });
  let left = usage.chargedMicros;
  const fromPlan = Math.min(left, allowanceMicros(billing) - billing.usedMicros);
  billing.usedMicros += fromPlan;
  left -= fromPlan;
  for (const grant of billing.grants) {
    const part = Math.min(left, grant.remainingMicros);
    grant.remainingMicros -= part;
    left -= part;
  }
  billing.debtMicros += left;
  cloud.changed("billing");
}

/** Gives credits on top of the plan's; they pay off a debt first. */
export function addCredits(
  cloud: Cloud,
  organizationId: string,
  source: BillingRecord["grants"][number]["source"],
  micros: number,
): void {
  const billing = billingOf(cloud, organizationId);
  const repaid = Math.min(billing.debtMicros, micros);
  billing.debtMicros -= repaid;
  const id = randomUUID();
  billing.grants.push({
    id,
    source,
    amountMicros: micros,
    remainingMicros: micros - repaid,
    expiresAt: cloud.now() + yearMs,
  });
  addActivity(cloud, billing, "grant", source, micros, id);
  billing.asks = [];
  cloud.changed("billing");
}

/** Whether a checkout can still be paid. A plan can't once the organization has it, or a bigger one. */
export function isPayable(cloud: Cloud, checkout: CheckoutRecord): boolean {
  const { organizationId, product, isPaid, expiresAt } = checkout;
  const isPack = packs.some((one) => one.product === product);
  return (
    !isPaid && expiresAt > cloud.now() && (isPack || isHigher(product, billingOf(cloud, organizationId).plan))
  );
}

/** Carries out what a checkout was opened for. */
export function payCheckout(cloud: Cloud, checkout: CheckoutRecord): void {
  if (!isPayable(cloud, checkout)) return;
  checkout.isPaid = true;
  const pack = packs.find((one) => one.product === checkout.product);
  if (pack) addCredits(cloud, checkout.organizationId, "top_up", pack.credits * microsPerCredit);
  else {
    const billing = billingOf(cloud, checkout.organizationId);
    const isIntroduced = isFirstPlan(billing) && checkout.product === introduction.plan;
    if (billing.plan === "free") billing.freeUsedMicros = billing.usedMicros;
    Object.assign(billing, {
      plan: checkout.product,
      pendingPlan: "",
      nextPlan: "",
      usedMicros: 0,
      periodEndsAt: cloud.now() + (isIntroduced ? introduction.days * dayMs : monthMs),
    });
  }
  cloud.changed("billing");
}

/** What an organization can pay for a plan or a credit pack, if a checkout is open for it. */
export function payableCheckout(
  cloud: Cloud,
  organizationId: string,
  product: string,
): CheckoutRecord | undefined {
  return cloud.state.checkouts.findLast(
    (one) => one.organizationId === organizationId && one.product === product && isPayable(cloud, one),
  );
}

/**
 * Opens a page where a plan or a credit pack is paid. Until that is done, whoever wants the same comes to the same page, so
 * that nothing is paid for twice.
 */
export function openCheckout(cloud: Cloud, organizationId: string, product: string): CheckoutRecord {
  const open = payableCheckout(cloud, organizationId, product);
  if (open) return open;
  const checkout = {
    id: randomUUID(),
    organizationId,
    product,
    expiresAt: cloud.now() + checkoutLifeMs,
    isPaid: false,
  };
  cloud.state.checkouts.push(checkout);
  cloud.changed();
  return checkout;
}

function addActivity(
  cloud: Cloud,
  billing: BillingRecord,
  kind: "grant" | "expiry",
  source: BillingRecord["grants"][number]["source"],
  amountMicros: number,
  grantId: string,
): void {
  billing.activity.unshift({ id: randomUUID(), kind, source, amountMicros, grantId, createdAt: cloud.now() });
}

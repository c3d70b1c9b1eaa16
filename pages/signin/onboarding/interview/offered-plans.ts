import type { Offering, Plan } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";

/** A plan to start with: the smallest paid one of its family. */
export interface OfferedPlan {
  /** The family. */
  readonly id: string;
  readonly name: string;
  readonly plan: Plan;
  readonly product: string;
}

export function offeredPlans(offering: Offering | undefined): readonly OfferedPlan[] {
  return (offering?.cards ?? []).flatMap(({ family, name, packages }) => {
    const paid = packages.find(({ plan }) => plan && plan.priceMicros !== 0n);
    return paid?.plan ? [{ id: family, name, plan: paid.plan, product: paid.product }] : [];
  });
}

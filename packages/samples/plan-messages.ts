import type { MessageInitShape } from "@bufbuild/protobuf";
import {
  type CreditPackSchema,
  type OfferingCardSchema,
  type PlanSchema,
  PlanUnavailableReason,
} from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { introduction, microsPerCredit, type PackDetails, type PlanDetails, plans } from "./plans.ts";

const families = [
  { key: "free", name: "Free", blurb: "Work with your own tools" },
  { key: "starter", name: "Starter", blurb: "Everything you need to get started" },
  { key: "pro", name: "Pro", blurb: "For teams making every day" },
  { key: "max", name: "Max", blurb: "Scale up as your team grows" },
] as const;

/** The plans as they are offered, a card for each family. */
export function offeredCards(
  unavailable: (plan: PlanDetails) => PlanUnavailableReason,
  isFirstPlan: boolean,
): MessageInitShape<typeof OfferingCardSchema>[] {
  return families.map((family) => ({
    ...family,
    family: family.key,
    packages: plans
      .filter((plan) => plan.family === family.key)
      .map((plan) => ({
        plan: planMessage(plan, isFirstPlan),
        product: plan.id,
        purchasable: unavailable(plan) === PlanUnavailableReason.UNSPECIFIED,
        unavailable: unavailable(plan),
      })),
  }));
}

/** An organization's first paid plan may begin with a lower price. */
export function planMessage(plan: PlanDetails, isFirstPlan: boolean): MessageInitShape<typeof PlanSchema> {
  return {
    id: plan.id,
    name: plan.name,
    paid: plan.dollars > 0,
    priceMicros: BigInt(plan.dollars * 1_000_000),
    ...(isFirstPlan &&
      plan.id === introduction.plan && {
        introPriceMicros: BigInt(introduction.dollars * 1_000_000),
        introDays: introduction.days,
      }),
    creditMicros: creditMicros(plan.credits),
    bonusMicros: creditMicros(plan.bonusCredits),
    cpuComputers: plan.cpuComputers,
    gpuComputers: plan.gpuComputers,
    storageBytes: BigInt(plan.storageGigabytes) * 1024n ** 3n,
    media: true,
    webProduct: plan.dollars > 0 ? plan.id : "",
  };
}

export function packMessage({
  product,
  dollars,
  credits,
}: PackDetails): MessageInitShape<typeof CreditPackSchema> {
  return {
    webProduct: product,
    priceMicros: BigInt(dollars * 1_000_000),
    creditMicros: creditMicros(credits),
  };
}

function creditMicros(credits: number): bigint {
  return BigInt(credits * microsPerCredit);
}

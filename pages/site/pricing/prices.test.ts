import { expect, test } from "vitest";
import { PlanUnavailableReason } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { offeredCards, planMessage } from "~/packages/samples/plan-messages.ts";
import { plans } from "~/packages/samples/plans.ts";
import { formatBytes } from "~/pages/ui/format.ts";
import { creditExamples, formatCredits } from "~/pages/ui/money.ts";
import { findPlan, fixedPlans, formatWholeDollars, maxPlan, maxPlanSizes, planBlurbs } from "./prices.ts";

test.each([
  ["videos", 200, "Pro", 876, "images"],
  ["tasks", 1000, "Max 3×", 1256, "images"],
  ["images", 6000, "Max 2×", 361, "short videos"],
  ["videos", 50, "Starter", 328, "images"],
  // More than the largest plan holds.
  ["tasks", 5000, "Max 3×", 0, "images"],
] as const)("%s, %i a month: %s, with room for %i %s", (kind, amount, name, room, other) => {
  expect(findPlan(kind, amount)).toMatchObject({ name, room, other });
});

test("the largest plan grows with its size", () => {
  const { dollars, credits, resources } = maxPlan("2");
  expect(formatWholeDollars(dollars)).toBe("$260");
  expect(formatCredits(credits)).toBe("286,000 credits");
  expect(creditExamples(credits)).toEqual(["7,300 images", "or 1,900 short videos", "or 750 agent tasks"]);
  expect(resources).toEqual({ computers: 20, gpus: 7, storage: "1.5 TB" });
});

test("the app sells what the pricing page promises", () => {
  const sold = plans
    .map((plan) => planMessage(plan, true))
    .map((plan) => ({
      dollars: Number(plan.priceMicros) / 1_000_000,
      credits: plan.creditMicros! + plan.bonusMicros!,
      computers: plan.cpuComputers,
      gpus: plan.gpuComputers,
      storage: formatBytes(plan.storageBytes!).replace("\u00a0", " "),
    }));
  const promised = [...Object.values(fixedPlans), ...maxPlanSizes.map(maxPlan)];
  expect(sold).toEqual(
    promised.map(({ credits, resources, ...plan }) => ({
      dollars: 0,
      computers: 0,
      gpus: 0,
      ...("dollars" in plan && { dollars: plan.dollars }),
      credits,
      ...resources,
    })),
  );
  const cards = offeredCards(() => PlanUnavailableReason.UNSPECIFIED, true);
  expect(Object.fromEntries(cards.map(({ family, blurb }) => [family, blurb]))).toEqual(planBlurbs);
});

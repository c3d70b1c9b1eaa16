import { Link } from "@tanstack/react-router";
import { useState } from "react";
import { MostPopularChip, PlanCard } from "~/pages/settings/billing/plan-card.tsx";
import { planFeatures } from "~/pages/settings/billing/plan-features.ts";
import { Button } from "~/pages/ui/button.tsx";
import { creditExamples } from "~/pages/ui/money.ts";
import { SegmentedControl } from "~/pages/ui/segmented.tsx";
import { DownloadAppButton } from "../pieces/download-app-button.tsx";
import { PlanCalculator } from "./plan-calculator.tsx";
import { PlanComparison } from "./plan-comparison.tsx";
import {
  formatWholeDollars,
  maxPlan,
  type MaxPlanSize,
  maxPlanSizes,
  planBlurbs,
  planCredits,
  planResources,
} from "./prices.ts";

/** The plans with their prices: side by side, by what a team makes, and line by line. */
export function PricingPlans() {
  const [size, setSize] = useState<MaxPlanSize>("1");
  const max = maxPlan(size);
  const sizeControl = (
    <SegmentedControl
      aria-label="Max monthly price"
      size="sm"
      pill
      value={size}
      onValueChange={setSize}
      items={maxPlanSizes.map((value) => ({ value, label: `${value}×` }))}
    />
  );
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-20">
      <div className="grid gap-4">
        <div className="grid gap-4 sm:grid-cols-2 lg:grid-cols-4">
          <PlanCard
            name="Free"
            blurb={planBlurbs.free}
            price="$0"
            note="No card needed"
            action={<DownloadAppButton label="Get started" variant="secondary" className="w-full" />}
            estimates={creditExamples(planCredits.free)}
            {...planFeatures("free", planResources.free)!}
          />
          <PlanCard
            name="Starter"
            blurb={planBlurbs.starter}
            price="$1"
            note="first week, then $20/mo"
            action={<DownloadAppButton label="Start for $1" variant="primary" className="w-full" />}
            estimates={creditExamples(planCredits.starter)}
            {...planFeatures("starter", planResources.starter)!}
          />
          <PlanCard
            name="Pro"
            aside={<MostPopularChip />}
            blurb={planBlurbs.pro}
            price="$60"
            note="billed monthly"
            action={<DownloadAppButton label="Get started" variant="secondary" className="w-full" />}
            estimates={creditExamples(planCredits.pro)}
            {...planFeatures("pro", planResources.pro)!}
          />
          <PlanCard
            name="Max"
            aside={sizeControl}
            blurb={planBlurbs.max}
            price={formatWholeDollars(max.dollars)}
            note="billed monthly"
            action={<DownloadAppButton label="Get started" variant="secondary" className="w-full" />}
            estimates={creditExamples(max.credits)}
            {...planFeatures("max", max.resources, max.times)!}
          />
        </div>
        <section
          aria-labelledby="enterprise-plan"
          className="flex flex-wrap items-center justify-between gap-x-8 gap-y-4 rounded-2xl bg-fill p-6"
        >
          <div className="min-w-0 basis-100 grow">
            <h2 id="enterprise-plan" className="text-xl font-semibold">
              Enterprise
            </h2>
            <p className="mt-1 text-base text-fg-secondary">
              For teams of more than 15. Custom credits and invoicing, SSO, audit logs and dedicated support.
            </p>
          </div>
          <Button variant="secondary" size="lg" render={<Link to="/enterprise" />}>
            Contact us
          </Button>
        </section>
      </div>
      <PlanCalculator />
      <PlanComparison size={size} sizeControl={sizeControl} />
    </div>
  );
}

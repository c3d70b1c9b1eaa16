/*
 * Renders the pricing page's plan cards, the enterprise offer, the calculator and the comparison.
 * One piece of state, the chosen Max size, drives both the Max card and the comparison: the size
 * control sets it, maxPlan turns it into dollars, credits and resources, and the next render
 * passes these on. The other cards come from fixedPlans and don't react to it. For readers without
 * scripts, the larger sizes are also written out as a list.
 */
import { Link } from "@tanstack/react-router";
import { type ReactNode, useState } from "react";
import { MostPopularChip, PlanCard } from "~/pages/settings/billing/plan-card.tsx";
import { planFeatures } from "~/pages/settings/billing/plan-features.ts";
import { Button } from "~/pages/ui/button.tsx";
import { creditExamples, formatCredits } from "~/pages/ui/money.ts";
import { SegmentedControl } from "~/pages/ui/segmented.tsx";
import { DownloadAppButton } from "../pieces/download-app-button.tsx";
import { PlanCalculator } from "./plan-calculator.tsx";
import { PlanComparison } from "./plan-comparison.tsx";
import {
  fixedPlans,
  formatWholeDollars,
  maxPlan,
  type MaxPlanSize,
  maxPlanSizes,
  planBlurbs,
} from "./prices.ts";

interface OfferedPlan {
  /**
   * Looks up the blurb, chooses the features and serves as the React key, so two cards can't share
   * a family. The type admits only families that have a blurb.
   */
  readonly family: keyof typeof planBlurbs;
  readonly name: string;
  readonly aside?: ReactNode;
  readonly price: string;
  readonly note?: string;
  /** Of the button, on the one plan that has an offer. */
  readonly label?: string;
  readonly credits: bigint;
  /**
   * Taken from the second parameter of planFeatures, so a change there shows up here as a type
   * error.
   */
  readonly resources: Parameters<typeof planFeatures>[1];
  readonly times?: number;
}

/** The plans with their prices: side by side, by what a team makes, and line by line. */
export function PricingPlans() {
  const [size, setSize] = useState<MaxPlanSize>("1");
  const max = maxPlan(size);
  // One element goes to two places, the Max card and the comparison. Both copies read and set the
  // same state, so they can't show different sizes.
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
  // The spreads bring in credits and resources, and come last, so a field of the same name in a
  // plan would replace the one written here. Pro and Max set no note themselves and fall back to
  // "billed monthly". Starter alone sets a label here, which also turns its button from secondary
  // to primary.
  const cards: readonly OfferedPlan[] = [
    { family: "free", name: "Free", price: "$0", note: "No card needed", ...fixedPlans.free },
    {
      family: "starter",
      name: "Starter",
      price: "$1",
      note: `first week, then ${formatWholeDollars(fixedPlans.starter.dollars)}/mo`,
      label: "Start for $1",
      ...fixedPlans.starter,
    },
    {
      family: "pro",
      name: "Pro",
      aside: <MostPopularChip />,
      price: formatWholeDollars(fixedPlans.pro.dollars),
      ...fixedPlans.pro,
    },
    { family: "max", name: "Max", aside: sizeControl, price: formatWholeDollars(max.dollars), ...max },
  ];
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-20">
      <div className="grid gap-4">
        <h2 className="sr-only">Plans</h2>
        <div className="grid gap-4 sm:grid-cols-2 lg:grid-cols-4">
          {cards.map(({ family, name, aside, price, note, label, credits, resources, times }) => (
            <PlanCard
              key={family}
              name={name}
              aside={aside}
              blurb={planBlurbs[family]}
              price={price}
              note={note ?? "billed monthly"}
              action={
                <DownloadAppButton
                  label={label ?? "Get started"}
                  variant={label ? "primary" : "secondary"}
                  className="w-full"
                />
              }
              estimates={creditExamples(credits)}
              {...planFeatures(family, resources, times)!}
            />
          ))}
        </div>
        <LargerSizes />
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

/** For those who can't choose a size: without scripts, and in the page's text. */
function LargerSizes() {
  return (
    <ul className="hidden gap-1 text-sm text-fg-secondary noscript:grid">
      {maxPlanSizes.slice(1).map((size) => {
        // Computed for each size after the first in maxPlanSizes, independent of the size chosen
        // above.
        const { dollars, credits, resources } = maxPlan(size);
        return (
          <li key={size}>
            Max {size}× is {formatWholeDollars(dollars)} a month, with {formatCredits(credits)},{" "}
            {resources.computers} cloud computers, {resources.gpus} cloud GPUs and {resources.storage}{" "}
            storage.
          </li>
        );
      })}
    </ul>
  );
}

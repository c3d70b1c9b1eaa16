import { useState } from "react";
import { ChipGroup } from "~/pages/ui/chip.tsx";
import { DownloadAppButton } from "../pieces/download-app-button.tsx";
import { SectionTitle } from "../pieces/headings.tsx";
import { type CalculatorKind, calculatorKinds, findPlan, formatWholeDollars } from "./prices.ts";

const kinds = Object.keys(calculatorKinds) as readonly CalculatorKind[];
const count = new Intl.NumberFormat("en-US");

/** Finds the plan for what a team makes in a month. */
export function PlanCalculator() {
  const [kind, setKind] = useState<CalculatorKind>("videos");
  // A place in the list, so that another kind keeps "few" or "many".
  const [place, setPlace] = useState(1);
  const { amounts, counted } = calculatorKinds[kind];
  const amount = amounts[place] ?? amounts[0];
  const plan = findPlan(kind, amount);
  return (
    <section aria-labelledby="find-your-plan" className="grid gap-8">
      <SectionTitle id="find-your-plan" text="Find your plan" />
      <div className="grid gap-8 rounded-3xl bg-fill p-6 md:grid-cols-[1fr_20rem] md:p-8">
        <div className="grid content-center gap-8">
          <div className="grid gap-3">
            <p className="text-xl font-medium">We mostly make</p>
            <ChipGroup
              aria-label="What you mostly make"
              variant="on-fill"
              className="flex-wrap"
              value={kind}
              onValueChange={setKind}
              items={kinds.map((value) => ({ value, label: calculatorKinds[value].label }))}
            />
          </div>
          <div className="grid gap-3">
            <p className="text-xl font-medium">about this many a month</p>
            <ChipGroup
              aria-label="About how many a month"
              variant="on-fill"
              className="flex-wrap"
              value={String(place)}
              onValueChange={(next) => setPlace(Number(next))}
              items={amounts.map((value, index) => ({ value: String(index), label: count.format(value) }))}
            />
          </div>
        </div>
        <div className="grid content-start gap-2 rounded-2xl bg-card p-6 shadow-ui-card">
          <p className="text-sm text-fg-secondary">Your plan</p>
          <p className="text-3xl font-semibold">{plan.name}</p>
          <p className="text-base">{formatWholeDollars(plan.dollars)} a month</p>
          <p className="min-h-15 text-sm text-fg-secondary">
            Covers {count.format(amount)} {counted} a month
            {plan.room > 0 && `, with room for about ${count.format(plan.room)} ${plan.other} more`}.
          </p>
          <DownloadAppButton label="Get started" className="mt-2 w-full" />
        </div>
      </div>
    </section>
  );
}

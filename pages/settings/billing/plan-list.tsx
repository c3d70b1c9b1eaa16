/*
 * Lays out one card per sale entry and lets the person switch sizes where an entry sells several
 * plans. For each card, shownPlan picks the plan from the chosen sizes, the focused value and the
 * current plan; the price, the texts and the button all follow from that pick. Only the chosen
 * sizes are kept here. The purchase itself is handed to onChoose, and submitting comes back from
 * the parent to block the buttons meanwhile.
 */
import { type RefObject, useState } from "react";
import type { GetBillingResponse, Plan } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { Button } from "~/pages/ui/button.tsx";
import { formatBytes } from "~/pages/ui/format.ts";
import { creditExamples, formatCredits, formatPlanPrice, formatUsdPrice } from "~/pages/ui/money.ts";
import { SegmentedControl } from "~/pages/ui/segmented.tsx";
import { MostPopularChip, PlanCard } from "./plan-card.tsx";
import { planFacts, planFeatures, planSizeOf } from "./plan-features.ts";
import { planAction } from "./plan-rules.ts";
import { type SaleCard, shownPlan } from "./sale-cards.ts";

interface PlanListProps {
  /**
   * The container has a tabIndex of -1, so code can move the focus to it though the Tab key skips
   * it.
   */
  readonly ref?: RefObject<HTMLDivElement | null>;
  readonly cards: readonly SaleCard[];
  readonly focused: string | undefined;
  readonly billing: GetBillingResponse;
  /** The plan that is being chosen right now. */
  readonly submitting: string | undefined;
  readonly onChoose: (product: string, plan: Plan) => void;
}

/** The plans side by side. */
export function PlanList({ ref, cards, focused, ...choice }: PlanListProps) {
  // Maps a card's key to the id of the plan chosen on it. Each choice builds a new Map, as React
  // skips the update when it is given the same object. Cards without an entry leave the pick to
  // shownPlan's other inputs.
  const [sizes, setSizes] = useState<ReadonlyMap<string, string>>(new Map());
  return (
    <div ref={ref} tabIndex={-1} className="grid gap-4 outline-none md:grid-cols-3">
      {cards.map((card) => {
        const shown = shownPlan(card, { sizes, focused, current: choice.billing.plan });
        // A card with no plan to show takes no place in the grid.
        if (!shown) return null;
        const { plan, product } = shown;
        // The bonus counts as part of the monthly credits, both in the fallback text and in the
        // examples of what they buy.
        const credits = plan.creditMicros + plan.bonusMicros;
        const resources = {
          computers: plan.cpuComputers,
          gpus: plan.gpuComputers,
          storage: formatBytes(plan.storageBytes),
        };
        // The size in these texts comes from the dollars in the plan's id, but the switch's 1×, 2×
        // labels come from the position in card.sold. They agree as long as sold lists whole
        // multiples of the smallest plan in ascending order. An undefined result makes the card
        // use the credit sum and planFacts instead.
        const texts = planFeatures(card.family, resources, planSizeOf(plan.id));
        return (
          <PlanCard
            key={card.key}
            name={card.name}
            blurb={card.blurb}
            price={plan.priceMicros ? formatUsdPrice(plan.priceMicros) : undefined}
            note={plan.introPriceMicros ? formatPlanPrice(plan) : "billed monthly"}
            aside={
              card.sold.length > 1 ? (
                <SegmentedControl
                  aria-label={`${card.name}’s size`}
                  size="sm"
                  pill
                  value={plan.id}
                  onValueChange={(id) => setSizes(new Map([...sizes, [card.key, id]]))}
                  items={card.sold.map((one, index) => ({ value: one.plan.id, label: `${index + 1}×` }))}
                />
              ) : (
                card.family === "pro" && <MostPopularChip />
              )
            }
            action={<PlanActionButton {...choice} plan={plan} product={product} />}
            credits={texts?.credits ?? `${formatCredits(credits)} a month`}
            estimates={plan.media ? creditExamples(credits) : undefined}
            includes={texts?.includes}
            features={texts?.features ?? planFacts(plan)}
          />
        );
      })}
    </div>
  );
}

/**
 * Takes billing, submitting and onChoose over from the list's props, which PlanList passes on
 * together as choice.
 */
interface PlanActionButtonProps extends Omit<PlanListProps, "ref" | "cards" | "focused"> {
  readonly plan: Plan;
  readonly product: string;
}

function PlanActionButton({ plan, product, billing, submitting, onChoose }: PlanActionButtonProps) {
  // A missing prefix means that this plan can't be chosen: the button is disabled and keeps its
  // label as its accessible name. With one, the plan's name is added, so that equal labels on
  // several cards can be told apart.
  const { label, prefix } = planAction(plan, billing);
  // While any plan is being submitted all the buttons are disabled, which prevents a second
  // choice, but only the one whose id matches shows as pending. The primary look is kept for plans
  // that can be chosen and have an introductory price.
  return (
    <Button
      size="lg"
      className="w-full"
      variant={prefix && plan.introPriceMicros ? "primary" : "secondary"}
      aria-label={prefix && `${prefix} ${plan.name}`}
      disabled={!prefix || submitting !== undefined}
      pending={submitting === plan.id}
      onClick={() => onChoose(product, plan)}
    >
      {label}
    </Button>
  );
}

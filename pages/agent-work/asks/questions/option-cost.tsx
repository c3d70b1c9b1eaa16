import { formatCreditPrice } from "~/pages/ui/format.ts";

/** The credits of a price in micro-dollars. */
export function optionPriceText(microUsd: bigint): string {
  return formatCreditPrice(Number(microUsd) / 1_000_000);
}

/** What an option costs, in micro-dollars; less than nothing while that isn't known. */
export function OptionCostChip({ cost }: { readonly cost: bigint }) {
  return (
    <span className="work-option-end ms-auto shrink-0 ps-2 text-sm text-fg-secondary tabular-nums">
      {cost > 0n ? optionPriceText(cost) : cost === 0n ? "Free" : ""}
    </span>
  );
}

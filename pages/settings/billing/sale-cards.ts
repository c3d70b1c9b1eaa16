import type { Offering, Plan } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";

interface SoldPlan {
  readonly plan: Plan;
  readonly product: string;
}

/** One family of plans, with the sizes that can be had here. */
export interface SaleCard {
  readonly key: string;
  readonly name: string;
  readonly family: string;
  readonly blurb: string;
  readonly sold: readonly SoldPlan[];
}

/** The plans on offer; whoever pays for one already always finds it among them. */
export function saleCards(
  offering: Offering | undefined,
  current: Plan | undefined,
  isBilled: boolean,
): readonly SaleCard[] {
  const kept = isBilled ? current : undefined;
  const cards = (offering?.cards ?? [])
    .map(({ key, name, family, blurb, packages }) => ({
      key,
      name,
      family,
      blurb,
      sold: packages.flatMap(({ plan, product, purchasable }) =>
        purchasable && plan && (plan.priceMicros > 0n || plan.id === kept?.id) ? [{ plan, product }] : [],
      ),
    }))
    .filter(({ sold }) => sold.length > 0);
  if (!kept || cards.some(({ sold }) => sold.some(({ plan }) => plan.id === kept.id))) return cards;
  const { id, name, webProduct } = kept;
  return [
    ...cards,
    { key: id, name, family: id.split("-")[0]!, blurb: "", sold: [{ plan: kept, product: webProduct }] },
  ];
}

interface Choice {
  /** The plan chosen on each card. */
  readonly sizes: ReadonlyMap<string, string>;
  readonly focused: string | undefined;
  readonly current: string;
}

/** The plan that a card shows. */
export function shownPlan(
  { key, sold }: SaleCard,
  { sizes, focused, current }: Choice,
): SoldPlan | undefined {
  const wanted = [sizes.get(key), focused, current];
  return wanted.map((id) => sold.find(({ plan }) => plan.id === id)).find(Boolean) ?? sold[0];
}

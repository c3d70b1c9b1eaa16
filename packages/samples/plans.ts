/** A thousand credits are a dollar, so a credit is a thousand millionths of one. */
export const microsPerCredit = 1_000;

export interface PlanDetails {
  readonly id: string;
  readonly family: string;
  readonly name: string;
  readonly dollars: number;
  readonly credits: number;
  readonly bonusCredits: number;
  readonly cpuComputers: number;
  readonly gpuComputers: number;
  readonly storageGigabytes: number;
}

export interface PackDetails {
  readonly product: string;
  readonly dollars: number;
  readonly credits: number;
}

/** From the smallest to the largest. */
export const plans: readonly PlanDetails[] = [
  plan("free", "free", "Free", 0, 2_000, 0, 0, 0, 1),
  plan("starter", "starter", "Starter", 20, 20_000, 0, 2, 0, 100),
  plan("pro", "pro", "Pro", 60, 60_000, 3_000, 8, 2, 500),
  plan("max-130", "max", "Max", 130, 130_000, 13_000, 16, 6, 1_024),
  plan("max-260", "max", "Max 2×", 260, 260_000, 26_000, 20, 7, 1_536),
  plan("max-390", "max", "Max 3×", 390, 390_000, 39_000, 24, 8, 2_048),
];

/** What this plan costs at first, for an organization that never had a paid one. */
export const introduction = { plan: "starter", dollars: 1, days: 7 };

/** The larger ones give more for the money. */
export const packs: readonly PackDetails[] = [
  { product: "credits-10", dollars: 10, credits: 10_000 },
  { product: "credits-25", dollars: 25, credits: 25_000 },
  { product: "credits-50", dollars: 50, credits: 55_000 },
  { product: "credits-100", dollars: 100, credits: 115_000 },
];

export function planOf(id: string): PlanDetails {
  return plans.find((one) => one.id === id) ?? plans[0]!;
}

export function isHigher(id: string, than: string): boolean {
  return plans.indexOf(planOf(id)) > plans.indexOf(planOf(than));
}

function plan(
  id: string,
  family: string,
  name: string,
  dollars: number,
  credits: number,
  bonusCredits: number,
  cpuComputers: number,
  gpuComputers: number,
  storageGigabytes: number,
): PlanDetails {
  return { id, family, name, dollars, credits, bonusCredits, cpuComputers, gpuComputers, storageGigabytes };
}

import { creditCosts } from "~/pages/ui/money.ts";

/** What the plans cost and hold, as the public page tells it. The app reads its plans from the service. */

export const planBlurbs = {
  free: "Work with your own tools",
  starter: "Everything you need to get started",
  pro: "For teams making every day",
  max: "Scale up as your team grows",
} as const;

/** Credits in thousandths, as everywhere; those of the Free plan come once, the others every month. */
export const fixedPlans = {
  free: { credits: 2_000_000n, resources: { storage: "1 GB" } },
  starter: { dollars: 20, credits: 20_000_000n, resources: { computers: 2, storage: "100 GB" } },
  pro: { dollars: 60, credits: 63_000_000n, resources: { computers: 8, gpus: 2, storage: "500 GB" } },
} as const;

export const maxPlanSizes = ["1", "2", "3"] as const;
export type MaxPlanSize = (typeof maxPlanSizes)[number];

/** The largest plan comes in sizes. */
export function maxPlan(size: MaxPlanSize) {
  const times = Number(size);
  return {
    times,
    dollars: 130 * times,
    credits: 143_000_000n * BigInt(times),
    resources: { computers: 16 + 4 * (times - 1), gpus: 6 + (times - 1), storage: `${(times + 1) / 2} TB` },
  } as const;
}

const dollars = new Intl.NumberFormat("en-US");

export function formatWholeDollars(amount: number): string {
  return `$${dollars.format(amount)}`;
}

const calculatorPlans = [
  { name: "Starter", ...fixedPlans.starter },
  { name: "Pro", ...fixedPlans.pro },
  ...maxPlanSizes.map((size) => ({ name: size === "1" ? "Max" : `Max ${size}×`, ...maxPlan(size) })),
];

/** What a team may mostly make, and how many it can choose to make a month. */
export const calculatorKinds = {
  images: {
    label: "Images",
    counted: "images",
    credits: creditCosts.image,
    amounts: [200, 1000, 3000, 6000],
  },
  videos: {
    label: "Short videos",
    counted: "short videos",
    credits: creditCosts.video,
    amounts: [50, 200, 500, 1000],
  },
  tasks: {
    label: "Agent work",
    counted: "agent tasks",
    credits: creditCosts.task,
    amounts: [20, 100, 300, 1000],
  },
  audio: {
    label: "Voice and music",
    counted: "voice and music tracks",
    credits: creditCosts.track,
    amounts: [100, 500, 1000, 2000],
  },
} as const;
export type CalculatorKind = keyof typeof calculatorKinds;

/** The smallest plan that is big enough, or the biggest, and what it leaves room for. */
export function findPlan(kind: CalculatorKind, amount: number) {
  const need = amount * calculatorKinds[kind].credits * 1000;
  const plan = calculatorPlans.find(({ credits }) => credits >= need) ?? calculatorPlans.at(-1)!;
  const other = calculatorKinds[kind === "images" ? "videos" : "images"];
  return {
    name: plan.name,
    dollars: plan.dollars,
    room: Math.max(0, Math.floor((Number(plan.credits) - need) / (other.credits * 1000))),
    other: other.counted,
  };
}

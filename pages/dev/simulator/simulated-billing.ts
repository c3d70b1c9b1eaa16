/*
 * Answers the billing and wallet calls from the plan of a scene. Both services read the same plan
 * and fall back to the same default, so the prices, the balance and the warnings fit together.
 * Nothing is stored: the calls that would change something return an empty answer.
 */
import type { ServiceImpl } from "@connectrpc/connect";
import {
  type BillingService,
  BillingStore,
  PlanUnavailableReason,
} from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import {
  AdjustmentKind,
  CreditPool,
  CreditStep,
  GrantSource,
  type WalletService,
} from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { offeredCards, packMessage, planMessage } from "~/packages/samples/plan-messages.ts";
import { microsPerCredit, packs, planOf, plans } from "~/packages/samples/plans.ts";
import { samplePeople } from "~/packages/samples/studio.ts";
import { type Scene, type ScenePlan, secondsAgo } from "./scene.ts";

/**
 * Holds for scenes that name no plan.
 */
const studioPlan: ScenePlan = { id: "pro", creditsLeft: 41_200 };
const daySeconds = 86_400;

export function simulatedBilling({
  plan = studioPlan,
  isMember = false,
}: Scene): Partial<ServiceImpl<typeof BillingService>> {
  const isPaid = plan.id !== "free";
  const canBuyCredit = isPaid && !plan.isAppStore && !isMember;
  // Being a member is checked first, so a member on an App Store plan is told that admins decide.
  const unavailable = isMember
    ? PlanUnavailableReason.ADMINS_ONLY
    : plan.isAppStore
      ? PlanUnavailableReason.BILLED_ELSEWHERE
      : PlanUnavailableReason.UNSPECIFIED;
  return {
    // Fields about a pending or next plan stay undefined without one. secondsAgo with a negative
    // number lies ahead: here, in 18 days.
    getBilling: () => ({
      plan: plan.id,
      store: plan.isAppStore
        ? BillingStore.APP_STORE
        : isPaid
          ? BillingStore.STRIPE
          : BillingStore.UNSPECIFIED,
      plans: plans.map((one) => planMessage(one, !isPaid)),
      pendingPlan: plan.pendingPlan,
      pendingInvoiceUrl: plan.pendingPlan && "https://billing.example/invoice",
      nextPlan: plan.nextPlan,
      nextPlanAt: plan.nextPlan ? secondsAgo(-18 * daySeconds) : undefined,
      canBuyCredit,
      packs: canBuyCredit ? packs.map(packMessage) : [],
      appStoreSubscriberId: plan.isAppStore ? samplePeople[0].id : "",
    }),
    // Lists the packs even when credit can't be bought, whereas getBilling leaves them out then.
    getOffering: () => ({
      offering: {
        id: "standard",
        packs: packs.map(packMessage),
        cards: offeredCards(() => unavailable, !isPaid),
      },
    }),
  };
}

export function simulatedWallet({ plan = studioPlan }: Scene): Partial<ServiceImpl<typeof WalletService>> {
  const { credits, bonusCredits } = planOf(plan.id);
  const { creditsLeft, extraCredits = 0, asks = [] } = plan;
  // Extra credits count too: 0 left of the plan and 500 extra is not out.
  const isOut = creditsLeft + extraCredits <= 0;
  const resetsAt = plan.id === "free" ? undefined : secondsAgo(-18 * daySeconds);
  // One grant or none. The wallet and its activity both build on it, so their ids and amounts
  // agree.
  const topUps =
    extraCredits > 0
      ? [{ id: "top-up", source: GrantSource.TOP_UP, amountMicros: micros(extraCredits) }]
      : [];
  return {
    // The top-up is shown as untouched, with as much remaining as was granted. Asks are spaced
    // 1500 seconds apart: the first is 25 minutes old, the second 50.
    getWallet: () => ({
      balanceMicros: micros(creditsLeft + extraCredits),
      planUsage: {
        amountMicros: micros(credits + bonusCredits),
        remainingMicros: micros(creditsLeft),
        resetsAt,
      },
      grants: topUps.map((topUp) => ({
        ...topUp,
        remainingMicros: topUp.amountMicros,
        expiresAt: secondsAgo(-300 * daySeconds),
      })),
      creditAsks: asks.map((name, index) => ({ name, askedAt: secondsAgo((index + 1) * 1500) })),
      creditWarning: isOut
        ? { spell: "simulated", step: CreditStep.OUT, pool: CreditPool.MONTH, resetsAt }
        : undefined,
    }),
    listWalletActivity: () => ({
      activity: topUps.map((topUp) => ({
        ...topUp,
        grantId: topUp.id,
        kind: AdjustmentKind.GRANT,
        createdAt: secondsAgo(65 * daySeconds),
      })),
    }),
    summarizeUsage: () => ({}),
    askForCredits: () => ({}),
  };
}

/**
 * BigInt throws on a fraction, so the product has to be a whole number.
 */
function micros(credits: number): bigint {
  return BigInt(credits * microsPerCredit);
}

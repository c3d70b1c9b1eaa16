/*
 * Holds the rules by which wallet and billing messages become names, percentages, hints and
 * filtered lists for the billing pages. The functions keep no state and read only their arguments
 * and the constant tables here. Several of them accept undefined for data that hasn't loaded and
 * answer with an empty or zero result. Amounts stay bigints until a percentage or a text is made.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { CreditPack, GetBillingResponse } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import {
  AdjustmentKind,
  GrantSource,
  type CreditGrant,
  type GetWalletResponse,
  type PlanUsage,
  type WalletActivity,
} from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { formatShortDate } from "~/pages/ui/format.ts";
import { formatCreditNumber } from "~/pages/ui/money.ts";
import type { AwaitedCredits } from "./payments.ts";

const anyCredits = "Credits";

const creditSourceNames: Readonly<Record<GrantSource, string>> = {
  [GrantSource.UNSPECIFIED]: anyCredits,
  [GrantSource.SUBSCRIPTION]: "Plan credits",
  [GrantSource.TOP_UP]: "Purchased credits",
  [GrantSource.SUPPORT]: "Credits from Zumo",
  [GrantSource.PROMOTION]: "Promotional credits",
  [GrantSource.REFERRAL]: "Referral credits",
  [GrantSource.ALLOWANCE]: "Plan credits",
  [GrantSource.PLAN_BONUS]: "Plan credits",
  [GrantSource.APP_STORE]: "App Store credits",
};

interface ActivityKind {
  readonly verb: string;
  /**
   * True when the line removes credits from a grant; activityHint uses it to choose its wording
   * and to find the line that closed a grant.
   */
  readonly isTaken: boolean;
}

const added: ActivityKind = { verb: "added", isTaken: false };

const walletActivityKinds: Readonly<Record<AdjustmentKind, ActivityKind>> = {
  [AdjustmentKind.UNSPECIFIED]: added,
  [AdjustmentKind.GRANT]: added,
  [AdjustmentKind.EXPIRY]: { verb: "expired", isTaken: true },
  [AdjustmentKind.CLAWBACK]: { verb: "refunded", isTaken: true },
};

/**
 * Sources that extraGrants leaves out. A new plan source has to be added here as well as to the
 * names, or its credits count as extra.
 */
const planSources: ReadonlySet<GrantSource> = new Set([
  GrantSource.SUBSCRIPTION,
  GrantSource.ALLOWANCE,
  GrantSource.PLAN_BONUS,
]);

// A newer service may know more sources and kinds.

export function creditSourceName(source: GrantSource): string {
  return creditSourceNames[source] ?? anyCredits;
}

export function walletActivityKind(kind: AdjustmentKind): ActivityKind {
  return walletActivityKinds[kind] ?? added;
}

/** The credits beyond those that the plan gives each month. */
export function extraGrants({ grants, planUsage }: GetWalletResponse): readonly CreditGrant[] {
  // Without planUsage nothing is filtered, so plan credits stay in the list.
  return planUsage ? grants.filter(({ source }) => !planSources.has(source)) : grants;
}

export function percentUsed({ amountMicros, remainingMicros }: PlanUsage): number {
  if (amountMicros <= 0n) return 0;
  // An overdrawn plan has negative remainingMicros, which would give more than 100: 200 with -50
  // left is 125, held at 100.
  return Math.min(100, Math.round((Number(amountMicros - remainingMicros) / Number(amountMicros)) * 100));
}

export function purchasableCreditPacks(billing: GetBillingResponse | undefined): readonly CreditPack[] {
  return (billing?.packs ?? []).filter(({ webProduct, priceMicros }) => webProduct && priceMicros !== 0n);
}

/** The id of the grant that may be the awaited one. */
export function arrivedTopUp(
  { micros, known }: Pick<AwaitedCredits, "micros" | "known">,
  wallet: GetWalletResponse | undefined,
): string | undefined {
  // Only the amount and the ids in known tell purchases apart, so known must hold the earlier
  // purchases, or an old one of the same size would match. The first match in the wallet's order
  // wins.
  return wallet?.grants.find(
    ({ id, source, amountMicros }) =>
      source === GrantSource.TOP_UP && amountMicros === micros && !known.includes(id),
  )?.id;
}

/** How much less a credit costs in this pack than in the first, in whole percent. */
export function savingPercent(pack: CreditPack | undefined, first: CreditPack | undefined): number {
  if (!pack || !first) return 0;
  // What the pack costs, and what as many credits cost at the first one's price, both times that one's credits.
  const price = pack.priceMicros * first.creditMicros;
  const fullPrice = first.priceMicros * pack.creditMicros;
  // Multiplying by 100 first keeps the bigint division from cutting the fraction to 0. With 5
  // dollars for 5,000 credits first, 20 dollars for 25,000 compares 100 with 125 and saves 20
  // percent. A full price of zero would make the division throw.
  return fullPrice > 0n ? Number(((fullPrice - price) * 100n) / fullPrice) : 0;
}

/** What became of the credits that one line of the activity is about. */
export function activityHint(
  item: WalletActivity,
  loaded: readonly WalletActivity[],
  wallet: GetWalletResponse | undefined,
): string {
  // The entry itself is left out by identity, so item must be the very object in loaded, not a
  // copy.
  const others = loaded.filter((other) => other !== item && other.grantId === item.grantId);
  if (walletActivityKind(item.kind).isTaken) {
    // Stays empty when no other line of this grant is loaded, as there is no date to name.
    const from = others[0]?.createdAt;
    return from ? `Unused from ${formatShortDate(timestampDate(from))}` : "";
  }
  // Until the wallet is there, an open grant can't be told from a used-up one.
  if (!wallet) return "";
  const grant = wallet.grants.find(({ id }) => id === item.grantId);
  if (grant) {
    const { amountMicros, remainingMicros } = grant;
    return `${formatCreditNumber(amountMicros - remainingMicros)} used, ${formatCreditNumber(remainingMicros)} left`;
  }
  const taken = others.find(({ kind }) => walletActivityKind(kind).isTaken);
  // A grant of 5,000 credits of which 2,000 expired had 3,000 used.
  return taken ? `${formatCreditNumber(item.amountMicros - taken.amountMicros)} used` : "None left";
}

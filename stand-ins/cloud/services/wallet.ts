/*
 * Shows an organization's credits and usage, and passes on a member's wish for more. Every method
 * goes through memberOf before it opens the billing record with billingOf. Amounts are plain
 * numbers of micros in the records and become BigInt on the way out, which throws on a fraction,
 * so they have to be whole. warningOf and resetOf derive the warning and the reset time from that
 * record on each call; nothing derived is stored. Only askForCredits changes state.
 */
import { timestampFromMs, timestampMs } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import {
  AdjustmentKind,
  CreditPool,
  CreditStep,
  GrantSource,
  UsageKind,
  type WalletService,
} from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { allowanceMicros, balanceMicros, billingOf } from "../billing/ledger.ts";
import { memberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { notify } from "../inbox.ts";
import { pageOf } from "../paging.ts";
import type { BillingRecord, UsageRecord } from "../records.ts";

/**
 * Used for grants and for activity alike, so both name a source the same way.
 */
const sources = {
  top_up: GrantSource.TOP_UP,
  support: GrantSource.SUPPORT,
  promotion: GrantSource.PROMOTION,
  referral: GrantSource.REFERRAL,
} as const;

const usageKinds = {
  thinking: UsageKind.THINKING,
  media: UsageKind.MEDIA,
  compute: UsageKind.COMPUTE,
} as const;

export function walletService(cloud: Cloud): ServiceImpl<typeof WalletService> {
  return {
    getWallet({ organizationId }, context) {
      memberOf(cloud, context, organizationId);
      const billing = billingOf(cloud, organizationId);
      const allowance = allowanceMicros(billing);
      // What remains of the plan is its allowance less what was used: 1,000,000 with 250,000 used
      // leaves 750,000. resetOf adds resetsAt, or no field at all on the free plan.
      return {
        balanceMicros: BigInt(balanceMicros(billing)),
        planUsage: {
          amountMicros: BigInt(allowance),
          remainingMicros: BigInt(allowance - billing.usedMicros),
          ...resetOf(billing),
        },
        // Spent ones stay: by them, a purchase that only paid off a debt is seen to have arrived.
        grants: billing.grants
          .filter((grant) => grant.expiresAt > cloud.now())
          .map((grant) => ({
            id: grant.id,
            source: sources[grant.source],
            amountMicros: BigInt(grant.amountMicros),
            remainingMicros: BigInt(grant.remainingMicros),
            expiresAt: timestampFromMs(grant.expiresAt),
          })),
        creditAsks: billing.asks.map(({ personId, askedAt }) => ({
          name: cloud.state.people.find((one) => one.id === personId)?.name,
          askedAt: timestampFromMs(askedAt),
        })),
        creditWarning: warningOf(billing),
      };
    },

    listWalletActivity({ organizationId, pageSize, pageToken }, context) {
      memberOf(cloud, context, organizationId);
      const { activity } = billingOf(cloud, organizationId);
      const { page, nextPageToken } = pageOf(activity, pageSize, pageToken, (one) => one.id);
      // Any kind other than "grant" is reported as an expiry, so a third kind would need its own
      // case here.
      return {
        activity: page.map((one) => ({
          id: one.id,
          kind: one.kind === "grant" ? AdjustmentKind.GRANT : AdjustmentKind.EXPIRY,
          source: sources[one.source],
          amountMicros: BigInt(one.amountMicros),
          grantId: one.grantId,
          createdAt: timestampFromMs(one.createdAt),
        })),
        nextPageToken,
      };
    },

    summarizeUsage({ organizationId, start, end }, context) {
      memberOf(cloud, context, organizationId);
      // The start counts and the end doesn't, so usage at the very moment where two periods meet
      // falls into the later one alone. A missing bound leaves that side open.
      const from = start ? timestampMs(start) : 0;
      const to = end ? timestampMs(end) : Infinity;
      const usage = billingOf(cloud, organizationId).usage.filter((one) => one.at >= from && one.at < to);
      const models = [...new Set(usage.map((one) => one.model))];
      return {
        chargedMicros: BigInt(sumOf(usage, "chargedMicros")),
        models: models.map((model) => {
          // The model names come from this same usage, so there is at least one row and rows[0]!
          // holds. The first row also gives the name and kind for the whole group.
          const rows = usage.filter((one) => one.model === model);
          const billed = rows.flatMap((one) => one.billed ?? []);
          // Without billed entries billed[0] is undefined, and so is billedByProvider. Dollars are
          // summed first and then rounded to whole nanodollars, because floating-point sums leave
          // a rest: 0.1 + 0.2 dollars becomes 300,000,000.
          return {
            model,
            name: rows[0]!.name,
            kind: usageKinds[rows[0]!.kind],
            computeSeconds: BigInt(sumOf(rows, "computeSeconds")),
            chargedMicros: BigInt(sumOf(rows, "chargedMicros")),
            fallbackCalls: sumOf(rows, "fallbackCalls"),
            billedByProvider: billed[0] && {
              provider: billed[0].provider,
              costNanousd: BigInt(Math.round(billed.reduce((sum, { dollars }) => sum + dollars, 0) * 1e9)),
            },
          };
        }),
      };
    },

    askForCredits({ organizationId }, context) {
      const { person, organization } = memberOf(cloud, context, organizationId);
      const billing = billingOf(cloud, organizationId);
      // One open ask for each person: asking again succeeds but neither adds an entry nor notifies
      // the admins a second time.
      if (billing.asks.some((one) => one.personId === person.id)) return {};
      billing.asks.push({ personId: person.id, askedAt: cloud.now() });
      // An admin who asks gets no notice of their own request.
      for (const { personId, role } of organization.members)
        if (role === "admin" && personId !== person.id)
          notify(cloud, personId, {
            kind: "credit_ask",
            title: `${person.name} asks for credits`,
            body: `${organization.name} is out of credits.`,
            link: "",
            badge: true,
            subjectId: organizationId,
          });
      cloud.changed("billing");
      return {};
    },
  };
}

/** A plan's month is shown from three quarters on; when all is gone, nothing can run. */
function warningOf(billing: BillingRecord) {
  const used = billing.usedMicros / allowanceMicros(billing);
  const isOut = balanceMicros(billing) <= 0;
  const hasBought = billing.grants.some((grant) => grant.remainingMicros > 0);
  if (!isOut && used < 0.75) return undefined;
  // Tested from the gravest down, so the first match wins: 920,000 used of 1,000,000 is 0.92 and
  // gives USED_90. An empty balance comes before any share of the month.
  const step = isOut
    ? CreditStep.OUT
    : used >= 1
      ? CreditStep.MONTH_USED
      : used >= 0.9
        ? CreditStep.USED_90
        : CreditStep.USED_75;
  // On a paid plan spell is the period's end, so it changes with each new period; on the free plan
  // it stays "free". The pool turns to BOUGHT once the allowance is used up and a grant still has
  // something left.
  return {
    spell: billing.plan === "free" ? billing.plan : String(billing.periodEndsAt),
    step,
    pool:
      hasBought && used >= 1
        ? CreditPool.BOUGHT
        : billing.plan === "free"
          ? CreditPool.FREE
          : CreditPool.MONTH,
    ...resetOf(billing),
  };
}

/** The Free plan's credits don't come again. */
function resetOf({ plan, periodEndsAt }: BillingRecord) {
  return plan === "free" ? {} : { resetsAt: timestampFromMs(periodEndsAt) };
}

function sumOf(
  rows: readonly UsageRecord[],
  field: "chargedMicros" | "computeSeconds" | "fallbackCalls",
): number {
  // A row without the field counts as 0, and no rows give 0.
  return rows.reduce((sum, row) => sum + (row[field] ?? 0), 0);
}

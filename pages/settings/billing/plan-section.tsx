/*
 * Shows an organization's plan with its status, its buttons and the usage of its share. The rules
 * in plan-rules.ts decide what is offered, and this code turns their answers into links, buttons
 * and hints. Changing the plan is left to the parent through onChangePlan, which both the header
 * and the usage row call. The billing portal is the one request made here; its mutation holds the
 * error or the address that the notices at the bottom show.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useMutation } from "@tanstack/react-query";
import { BillingStore, type GetBillingResponse } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import type { GetWalletResponse, PlanUsage } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { openExternalUrl } from "~/pages/platform/media.ts";
import { Button, buttonVariants } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { formatShortDate } from "~/pages/ui/format.ts";
import { formatCreditNumber, formatCredits } from "~/pages/ui/money.ts";
import { SettingsField, SettingsSection, UsageMeter } from "~/pages/ui/settings-rows.tsx";
import { Skeleton, SkeletonRows } from "~/pages/ui/skeleton.tsx";
import { extraGrants, percentUsed } from "./credit-rules.ts";
import {
  canChangePlan,
  canUpgrade,
  isBilledHere,
  isPlanKnown,
  type PlanOffer,
  planChangeHint,
  planStatusLine,
} from "./plan-rules.ts";

interface PlanSectionProps {
  readonly organizationId: string;
  readonly isAdmin: boolean;
  readonly billing: GetBillingResponse | undefined;
  /**
   * While this is undefined only the usage row is left out; the plan itself doesn't wait for it.
   */
  readonly wallet: GetWalletResponse | undefined;
  /**
   * When its prices didn't load, an admin can still get the button to change the plan and try
   * again, unless the App Store bills it or an invoice is waiting.
   */
  readonly offer: PlanOffer;
  readonly onChangePlan: () => void;
}

/** The organization's plan, and how much of this month's share is used. */
export function PlanSection(props: PlanSectionProps) {
  const { organizationId, isAdmin, billing, wallet, offer, onChangePlan } = props;
  // Stands above the early returns because a hook has to run on every render, also while billing
  // is loading.
  const portal = useMutation({
    async mutationFn() {
      const { url } = await billingClient.createPortalSession({ organizationId });
      // The address is returned along with the outcome, so that a page that didn't open can be
      // offered as a link. If no session can be created, nothing opens and the error goes to the
      // banner.
      return { url, opened: await openExternalUrl(() => url) };
    },
  });
  if (!billing)
    return (
      <SettingsSection title="Plan">
        <Skeleton label="Loading plan">
          <SkeletonRows count={1} size="card" />
        </Skeleton>
      </SettingsSection>
    );
  const plan = billing.plans.find(({ id }) => id === billing.plan);
  // A plan id that isn't in the list leaves out the whole section, title included: "free" with
  // only Starter and Pro listed renders nothing.
  if (!plan) return null;
  const hint = planChangeHint(offer.packages, isAdmin);
  // Empty for an unpaid plan with no store and no change ahead. The hint then takes the status's
  // place in the row; otherwise it goes under the field, so it never shows twice.
  const status = planStatusLine(plan, billing);
  const isBilled = isBilledHere(billing);
  // Not the opposite of isBilled: a plan from the App Store is neither. Only an unbilled plan that
  // isn't paid gets the word "Upgrade" on the header's button.
  const isUnbilled = billing.store === BillingStore.UNSPECIFIED;
  return (
    <SettingsSection
      title="Plan"
      action={
        <div className="flex flex-wrap gap-2">
          {isBilled && isPlanKnown(billing, billing.pendingPlan) && billing.pendingInvoiceUrl ? (
            <a
              href={billing.pendingInvoiceUrl}
              target="_blank"
              rel="noopener noreferrer"
              className={buttonVariants({ variant: "secondary", size: "sm" })}
            >
              Confirm payment
            </a>
          ) : (
            canChangePlan(billing, offer, isAdmin) && (
              <Button variant="secondary" size="sm" onClick={onChangePlan}>
                {isUnbilled && !plan.paid ? "Upgrade" : "Change plan"}
              </Button>
            )
          )}
          {isBilled && isAdmin && (
            <Button variant="secondary" size="sm" pending={portal.isPending} onClick={() => portal.mutate()}>
              Manage
            </Button>
          )}
        </div>
      }
    >
      <SettingsField title={plan.name} hint={(status && hint) || undefined}>
        {status ? <span className="text-sm">{status}</span> : <span className="text-meta">{hint}</span>}
      </SettingsField>
      {wallet?.planUsage && (
        <PlanUsageRow
          usage={wallet.planUsage}
          hasExtra={extraGrants(wallet).some(({ remainingMicros }) => remainingMicros > 0n)}
          onUpgrade={canUpgrade(billing, offer, isAdmin) ? onChangePlan : undefined}
        />
      )}
      {portal.error && (
        <div className="p-4">
          <ErrorNotice variant="banner" error={portal.error} />
        </div>
      )}
      {portal.data && !portal.data.opened && (
        <div role="status" className="flex flex-wrap items-center gap-3 p-4 text-sm">
          Your browser didn’t open the billing page.
          <a
            href={portal.data.url}
            target="_blank"
            rel="noopener noreferrer"
            className={buttonVariants({ variant: "secondary", size: "sm" })}
          >
            Open billing page
          </a>
        </div>
      )}
    </SettingsSection>
  );
}

interface PlanUsageRowProps {
  readonly usage: PlanUsage;
  /**
   * Some grant beyond the plan still has credits, which is what lets the row say that extra usage
   * has begun.
   */
  readonly hasExtra: boolean;
  /**
   * Undefined when no bigger plan can be had, and then the row has no button.
   */
  readonly onUpgrade: (() => void) | undefined;
}

/**
 * From here the meter warns. The button waits for 100 to become primary, so at 95 percent the
 * meter warns beside a secondary "Upgrade".
 */
const warningPercent = 90;

function PlanUsageRow({ usage, hasExtra, onUpgrade }: PlanUsageRowProps) {
  const { amountMicros, remainingMicros, resetsAt } = usage;
  const percent = percentUsed(usage);
  // Facts that don't apply come out as undefined or false and are filtered before joining, so no
  // separator is left over. With 20_000_000n granted and 5_000_000n remaining, the first one
  // formats 15_000_000n as used.
  const facts = [
    `${formatCreditNumber(amountMicros - remainingMicros)} of ${formatCredits(amountMicros)} used`,
    resetsAt && `Resets ${formatShortDate(timestampDate(resetsAt))}`,
    remainingMicros <= 0n && hasExtra && "Now on extra usage",
  ];
  return (
    <div className="grid gap-3 p-4">
      <div className="flex min-h-8 flex-wrap items-center justify-between gap-3">
        <span className="text-row-title">Plan usage</span>
        <span className="flex items-center gap-3 text-sm tabular-nums">
          {percent}% used
          {onUpgrade && (
            <Button variant={percent >= 100 ? "primary" : "secondary"} size="sm" onClick={onUpgrade}>
              {percent >= 100 ? "Upgrade for more" : "Upgrade"}
            </Button>
          )}
        </span>
      </div>
      <UsageMeter label="Plan usage" value={percent} warning={percent >= warningPercent} />
      <p className="text-meta">{facts.filter(Boolean).join(" · ")}</p>
    </div>
  );
}

/*
 * Shows the credits that extraGrants picks from the wallet: a placeholder while the wallet is
 * undefined, an explanation when there are none, and otherwise their sum with a list that can be
 * opened. Opening the list and lengthening it are local state; buying and upgrading are left to
 * the caller's callbacks. The balance in the title adds up the listed grants, whereas the
 * explanation for an empty list looks at the balance of the whole wallet.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useId, useState } from "react";
import type { GetBillingResponse } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import type { GetWalletResponse } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { Button } from "~/pages/ui/button.tsx";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { formatShortDate } from "~/pages/ui/format.ts";
import { formatCreditNumber, formatCredits } from "~/pages/ui/money.ts";
import { MoreRows } from "~/pages/ui/more-rows.tsx";
import { SettingsField, SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { ShowMore } from "~/pages/ui/show-more.tsx";
import { Skeleton, SkeletonRows } from "~/pages/ui/skeleton.tsx";
import { creditSourceName, extraGrants } from "./credit-rules.ts";

interface ExtraUsageSectionProps {
  readonly wallet: GetWalletResponse | undefined;
  readonly billing: GetBillingResponse | undefined;
  /**
   * Leaving it undefined removes the button; the same goes for onUpgrade and the action of the
   * empty state.
   */
  readonly onBuy: (() => void) | undefined;
  readonly onUpgrade: (() => void) | undefined;
}

const grantsAtATime = 10;

/** The credits beyond the plan's. */
export function ExtraUsageSection({ wallet, billing, onBuy, onUpgrade }: ExtraUsageSectionProps) {
  // Ties the toggle to the list it controls, and stays unique if the section is rendered twice.
  const listId = useId();
  const [isOpen, setOpen] = useState(false);
  // Grows by ten with each request for more: 25 grants show 10, then 20, then all. Closing the
  // details doesn't reset it.
  const [shown, setShown] = useState(grantsAtATime);
  // Empty both while loading and when there are no extra credits, which is why the markup also
  // checks wallet before it says there are none.
  const grants = wallet ? extraGrants(wallet) : [];
  // The 0n start gives an empty list a sum and keeps the addition among bigints, which can't be
  // mixed with numbers.
  const balance = grants.reduce((sum, { remainingMicros }) => sum + remainingMicros, 0n);
  return (
    <SettingsSection
      title="Extra usage"
      action={
        onBuy && (
          <Button size="sm" onClick={onBuy}>
            Buy credits
          </Button>
        )
      }
    >
      {!wallet && (
        <Skeleton label="Loading credits">
          <SkeletonRows count={1} size="card" />
        </Skeleton>
      )}
      {wallet && !grants.length && (
        <EmptyState
          size="section"
          title="No extra credits"
          description={emptyText(wallet.balanceMicros, billing)}
          action={onUpgrade && { label: "Upgrade", onClick: onUpgrade }}
        />
      )}
      {grants.length > 0 && (
        <SettingsField title={`${formatCredits(balance)} left`}>
          <ShowMore open={isOpen} onOpenChange={setOpen} controls={listId}>
            {isOpen ? "Hide details" : "Show details"}
          </ShowMore>
        </SettingsField>
      )}
      {isOpen && grants.length > 0 && (
        <div id={listId} className="*:border-b *:border-line-subtle *:last:border-b-0">
          {grants.slice(0, shown).map(({ id, source, amountMicros, remainingMicros, expiresAt }) => (
            <SettingsField
              key={id}
              title={creditSourceName(source)}
              hint={expiresAt ? `Expires ${formatShortDate(timestampDate(expiresAt))}` : "Never expires"}
            >
              <span className="text-sm tabular-nums">
                {formatCreditNumber(remainingMicros)} of {formatCredits(amountMicros)} left
              </span>
            </SettingsField>
          ))}
          {grants.length > shown && <MoreRows onClick={() => setShown(shown + grantsAtATime)} />}
        </div>
      )}
    </SettingsSection>
  );
}

function emptyText(balanceMicros: bigint, billing: GetBillingResponse | undefined): string | undefined {
  // Comes before the questions about the plan, as a debt explains the missing credits whatever the
  // plan is.
  if (balanceMicros < 0n)
    return "Work has used more than your credits. The next credits make up the difference first.";
  // Billing that hasn't loaded gets this text, too, so the hint about paid plans appears only once
  // the plan is known.
  if (!billing || billing.canBuyCredit) return "Credits you buy are used after your plan’s and last a year.";
  // On a paid plan, it is somebody else who buys them.
  const isPaid = billing.plans.some(({ id, paid }) => id === billing.plan && paid);
  // The current plan is looked up by id; if it isn't among the plans, it counts as unpaid.
  return isPaid ? undefined : "Credits can be bought on a paid plan.";
}

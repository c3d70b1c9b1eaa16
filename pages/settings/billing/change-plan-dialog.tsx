import { useRef, useState } from "react";
import type { Offering, Plan } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Skeleton, SkeletonRows } from "~/pages/ui/skeleton.tsx";
import { PaymentWaiting } from "./payment-waiting.tsx";
import { PlanList } from "./plan-list.tsx";
import type { PendingCheckout, PendingUpgrade } from "./plan-rules.ts";
import { saleCards } from "./sale-cards.ts";
import { useDeadline } from "./use-deadline.ts";
import { usePlanPurchase } from "./use-plan-purchase.ts";

interface ChangePlanDialogProps {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  /** It has faded away: whatever was awaited may be forgotten. */
  readonly onClosed: () => void;
  readonly organizationId: string;
  /** The plan to show first. */
  readonly focused: string | undefined;
  readonly current: string;
  /** The organization pays for a plan on the web already. */
  readonly billed: boolean;
  readonly next: { readonly plan: string; readonly at: Date } | undefined;
  readonly plans: readonly Plan[];
  readonly offering: Offering | undefined;
  readonly pricesUnavailable: boolean;
  readonly retry: () => void;
  readonly retrying: boolean;
  readonly paying: PendingCheckout | undefined;
  readonly onPaying: (checkout: PendingCheckout | undefined) => void;
  readonly upgrading: PendingUpgrade | undefined;
  readonly onUpgrading: (upgrade: PendingUpgrade | undefined) => void;
  /** The page that the awaited upgrade is paid on. */
  readonly pendingInvoiceUrl: string | undefined;
  /** The awaited plan is there. */
  readonly paid: boolean;
}

/** Leads to another plan, and stays until its payment went through. */
export function ChangePlanDialog(props: ChangePlanDialogProps) {
  const { open, onOpenChange, onClosed, current, billed, plans, offering, paying, upgrading, paid } = props;
  const list = useRef<HTMLDivElement>(null);
  const [hasClosed, setClosed] = useState(false);
  const currentPlan = plans.find(({ id }) => id === current);
  const currentCredits = currentPlan?.creditMicros ?? 0n;
  const close = () => onOpenChange(false);
  const { checkout, change } = usePlanPurchase({
    organizationId: props.organizationId,
    offering: open ? offering : undefined,
    currentCredits,
    onPaying: props.onPaying,
    onUpgrading: props.onUpgrading,
    onScheduled: close,
  });
  useDeadline(paid ? undefined : upgrading?.until, () => props.onUpgrading(undefined));
  useDeadline(paid ? undefined : paying?.expires, () => {
    props.onPaying(undefined);
    setClosed(true);
  });

  const cards = saleCards(offering, currentPlan, billed);
  const { title, description } = textsOf(props);
  const running = [checkout, change].find(({ isPending }) => isPending);
  return (
    <Dialog
      size={paying || upgrading || !cards.length ? "md" : "lg"}
      open={open}
      onOpenChange={onOpenChange}
      onOpenChangeComplete={(isOpen) => {
        if (isOpen) return;
        checkout.reset();
        change.reset();
        setClosed(false);
        onClosed();
      }}
      title={title}
      description={description}
      initialFocus={list}
    >
      {paid ? (
        <DialogFooter>
          <Button onClick={close}>Done</Button>
        </DialogFooter>
      ) : paying ? (
        <PaymentWaiting
          status="Waiting for your payment"
          cancel="Cancel"
          onCancel={close}
          page={{ url: paying.url, label: "Open checkout" }}
        />
      ) : upgrading ? (
        <PaymentWaiting
          status={props.pendingInvoiceUrl ? "Waiting for you to confirm" : "Waiting for the payment"}
          cancel="Close"
          onCancel={close}
          page={
            props.pendingInvoiceUrl ? { url: props.pendingInvoiceUrl, label: "Confirm payment" } : undefined
          }
        />
      ) : (
        <>
          {checkout.error && <ErrorNotice variant="banner" error={checkout.error} />}
          {change.error && <ErrorNotice variant="banner" error={change.error} />}
          {hasClosed && (
            <p role="status" className="text-sm text-fg-secondary">
              The checkout has closed. If you paid, your plan changes here once the payment goes through.
            </p>
          )}
          {cards.length > 0 ? (
            <PlanList
              ref={list}
              cards={cards}
              focused={props.focused}
              current={current}
              currentCredits={currentCredits}
              billed={billed}
              next={props.next}
              submitting={running?.variables?.plan.id}
              onChoose={(product, plan) => {
                setClosed(false);
                (billed ? change : checkout).mutate({ product, plan });
              }}
            />
          ) : (
            <NoPlans {...props} />
          )}
        </>
      )}
    </Dialog>
  );
}

function NoPlans({ offering, pricesUnavailable, retry, retrying }: ChangePlanDialogProps) {
  if (pricesUnavailable)
    return (
      <EmptyState
        size="section"
        title="Plans can’t be shown right now"
        description="Their prices didn’t load. Try again in a moment."
        action={{ label: retrying ? "Trying again…" : "Try again", onClick: retry }}
      />
    );
  if (!offering)
    return (
      <Skeleton label="Loading plans">
        <SkeletonRows count={3} size="card" />
      </Skeleton>
    );
  return <EmptyState size="section" title="No other plans to choose right now" />;
}

interface Texts {
  readonly title: string;
  readonly description: string;
}

function textsOf({ paid, paying, upgrading, pendingInvoiceUrl, billed }: ChangePlanDialogProps): Texts {
  const name = (paying ?? upgrading)?.plan.name ?? "";
  if (paid)
    return {
      title: `You’re on ${name}`,
      description: "Payment confirmed. The plan’s credits are ready to use.",
    };
  if (paying)
    return {
      title: "Finish paying in your browser",
      description: paying.opened
        ? `Checkout for ${name} is open in your browser. Your plan changes here once the payment goes through.`
        : `Your browser didn’t open checkout for ${name}. Open checkout to pay, and your plan changes here once the payment goes through.`,
    };
  if (upgrading)
    return pendingInvoiceUrl
      ? {
          title: "Confirm the payment",
          description: `Confirm the payment for ${name} on its invoice page. Your plan changes here once it’s paid.`,
        }
      : {
          title: `Upgrading to ${name}`,
          description: `Your plan changes here once the payment for ${name} goes through.`,
        };
  if (billed)
    return {
      title: "Change your plan",
      description:
        "A higher plan starts today at its full monthly price, and your current plan ends without a refund. A lower plan starts when the month you paid for ends. Credits you have keep until they expire.",
    };
  return {
    title: "Choose a plan",
    description:
      "Each month brings the plan’s credits, which reset when the next month starts. You pay on a secure checkout page in your browser.",
  };
}

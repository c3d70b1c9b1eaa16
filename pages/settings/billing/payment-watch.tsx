import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { billingQuery, walletQuery } from "~/pages/api/credits.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { useActiveOrganizationId } from "~/pages/base/active-ids.ts";
import { formatCredits } from "~/pages/ui/money.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { arrivedTopUp } from "./credit-rules.ts";
import {
  type AwaitedCredits,
  type AwaitedPlan,
  forgetPayment,
  type Payment,
  paymentKey,
  settlePayment,
  usePayments,
} from "./payments.ts";
import { arrivedPlan } from "./plan-rules.ts";

const shownPollMs = 2000;
const leftPollMs = 10_000;
/** A payment of the last minute takes a while to go through, and the service's clock may be behind. */
const settlingMs = 60 * 60_000;
/** When its time seems to be over, the clock may have jumped ahead while somebody pays. */
const lookOnMs = 10 * 60_000;

/** Looks until what was paid for has arrived. Whoever has left the dialog, and paid all the same, is told here. */
export function PaymentWatch() {
  const organizationId = useActiveOrganizationId();
  return (
    usePayments()
      .filter((payment) => payment.organizationId === organizationId)
      // What several may have brought counts for the one that the person sees.
      .toSorted((one, other) => Number(other.isShown === true) - Number(one.isShown === true))
      .map((payment) =>
        payment.kind === "credits" ? (
          <CreditsWatch key={paymentKey(payment)} payment={payment} />
        ) : (
          <PlanWatch key={paymentKey(payment)} payment={payment} />
        ),
      )
  );
}

function CreditsWatch({ payment }: { readonly payment: AwaitedCredits }) {
  const wallet = useQuery({ ...walletQuery(payment.organizationId), refetchInterval: pollMs(payment) });
  const text = `Added ${formatCredits(payment.micros)}`;
  useOutcome(payment, { text, arrivedId: arrivedTopUp(payment, wallet.data), readAt: wallet.dataUpdatedAt });
  return null;
}

function PlanWatch({ payment }: { readonly payment: AwaitedPlan }) {
  const { plan, organizationId } = payment;
  const billing = useQuery({ ...billingQuery(organizationId), refetchInterval: pollMs(payment) });
  const text = `You’re on ${plan.name}`;
  useOutcome(payment, { text, arrivedId: arrivedPlan(payment, billing.data), readAt: billing.dataUpdatedAt });
  return null;
}

function pollMs({ isPaid, isShown }: Payment): number | false {
  return !isPaid && (isShown ? shownPollMs : leftPollMs);
}

interface Outcome {
  readonly text: string;
  /** What has arrived and may be what was paid for. */
  readonly arrivedId: string | undefined;
  /** When the service was last heard of. */
  readonly readAt: number;
}

function useOutcome(payment: Payment, { text, arrivedId, readAt }: Outcome): void {
  const queries = useQueryClient();
  const { organizationId, until, isPaid = false, isShown = false } = payment;
  const key = paymentKey(payment);
  const seemsOver = !isPaid && arrivedId === undefined && readAt > until + settlingMs;
  useEffect(() => {
    if (!seemsOver) return undefined;
    const timer = setTimeout(() => forgetPayment(key), lookOnMs);
    return () => clearTimeout(timer);
  }, [key, seemsOver]);
  useEffect(() => {
    if (arrivedId === undefined) return;
    settlePayment(key, arrivedId);
    void queries.invalidateQueries({ queryKey: queryKeys.wallet(organizationId) });
  }, [queries, organizationId, key, arrivedId]);
  useEffect(() => {
    if (!isPaid || isShown) return;
    toast(text, { stays: true });
    forgetPayment(key);
  }, [key, text, isPaid, isShown]);
}

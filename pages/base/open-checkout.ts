import {
  PurchaseOutcome,
  type OfferingPlacement,
} from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import type { CreateCheckoutResponse, Plan } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { openExternalUrl } from "~/pages/platform/media.ts";
import { type Paywall, trackPurchaseStarted } from "./analytics/analytics.ts";

interface Purchase {
  readonly organizationId: string;
  readonly placement: OfferingPlacement;
  readonly product: string;
  readonly plan: Plan;
  /** The showing of the plans that led here. */
  readonly paywall: Paywall | undefined;
}

interface OpenedCheckout extends CreateCheckoutResponse {
  /** The browser opened it. */
  readonly opened: boolean;
}

/** Opens the page where a first plan is paid for, unless the purchase is cancelled before. */
export async function openCheckout(purchase: Purchase, signal?: AbortSignal): Promise<OpenedCheckout> {
  const { organizationId, placement, product } = purchase;
  const checkout = await recorded(
    purchase,
    billingClient.createCheckout({ organizationId, product, placement }, { signal }),
    () => PurchaseOutcome.REDIRECTED,
  );
  signal?.throwIfAborted();
  return { ...checkout, opened: await openExternalUrl(() => checkout.url) };
}

/** Records a purchase from its start to its end, and passes the call's answer on. */
export async function recorded<Answer>(
  { paywall, product, plan }: Pick<Purchase, "paywall" | "product" | "plan">,
  call: Promise<Answer>,
  outcomeOf: (answer: Answer) => PurchaseOutcome,
): Promise<Answer> {
  const end = paywall && trackPurchaseStarted(paywall, product, plan);
  try {
    const answer = await call;
    end?.(outcomeOf(answer));
    return answer;
  } catch (error) {
    end?.(PurchaseOutcome.FAILED);
    throw error;
  }
}

/*
 * Describes a credit purchase to usePayment: begin reads the wallet, creates a checkout, opens it
 * and returns what to wait for. The order matters, because the grant ids read first are the known
 * ones that can't confirm this payment.
 */
import { useQueryClient } from "@tanstack/react-query";
import type { CreditPack } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { walletQuery } from "~/pages/api/credits.ts";
import { openExternalUrl } from "~/pages/platform/media.ts";
import { checkoutEnd, usePayment } from "./use-payment.ts";

export type CreditsPayment = ReturnType<typeof useCreditsPayment>;

/** A purchase of credits beyond the plan's. */
export function useCreditsPayment(organizationId: string) {
  const queries = useQueryClient();
  return usePayment({
    kind: "credits",
    organizationId,
    failureText: "No credits were bought",
    async begin({ webProduct, creditMicros }: CreditPack, { signal }) {
      // An earlier purchase may have been paid since the wallet was last read.
      const { grants } = await queries.fetchQuery({ ...walletQuery(organizationId), staleTime: 0 });
      // Has to follow the wallet read: a grant paid through this checkout could otherwise end up
      // among the known ones.
      const { url, expiresAt } = await billingClient.createTopUp(
        { organizationId, product: webProduct },
        { signal },
      );
      // Catches a cancellation that came in as the answer arrived, before a browser page opens for
      // it.
      signal.throwIfAborted();
      const opened = await openExternalUrl(() => url);
      return {
        kind: "credits",
        organizationId,
        micros: creditMicros,
        known: grants.map(({ id }) => id),
        until: checkoutEnd(expiresAt),
        checkout: { url, opened },
      };
    },
  });
}

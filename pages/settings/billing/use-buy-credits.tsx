import { useQuery, useQueryClient } from "@tanstack/react-query";
import type { ReactNode } from "react";
import { billingQuery, walletQuery } from "~/pages/api/credits.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { useActiveOrganizationId } from "~/pages/base/active-ids.ts";
import { useClosingValue } from "~/pages/ui/closing-value.ts";
import { loadedLater } from "~/pages/ui/loaded-later.tsx";
import { purchasableCreditPacks } from "./credit-rules.ts";
import { useCreditsPayment } from "./use-credits-payment.ts";

const BuyCreditsDialog = loadedLater(async () => (await import("./buy-credits-dialog.tsx")).BuyCreditsDialog);

interface BuyCredits {
  /** The organization can buy credits, and this person may. */
  readonly buys: boolean;
  readonly buy: () => void;
  /** Has to stand somewhere on the page. */
  readonly dialog: ReactNode;
}

/** Sells credits beyond the plan's, wherever somebody runs out of them. */
export function useBuyCredits(enabled = true): BuyCredits {
  const organizationId = useActiveOrganizationId();
  const queries = useQueryClient();
  const billing = useQuery(billingQuery(enabled ? organizationId : ""));
  const packs = enabled ? purchasableCreditPacks(billing.data) : [];
  const wallet = useQuery(walletQuery(packs.length > 0 ? organizationId : ""));
  const payment = useCreditsPayment(organizationId);
  const isThere = useClosingValue(payment.isOpen || undefined);
  const buys = packs.length > 0 && wallet.data !== undefined;
  return {
    buys,
    buy: () => {
      payment.open();
      void queries.invalidateQueries({ queryKey: queryKeys.wallet(organizationId) });
    },
    // Whoever can't buy credits any more still hears of those that they are paying for.
    dialog: isThere && (buys || payment.awaited) && <BuyCreditsDialog packs={packs} payment={payment} />,
  };
}

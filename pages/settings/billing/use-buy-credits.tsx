import { useQuery, useQueryClient } from "@tanstack/react-query";
import { type ReactNode, useEffect, useState } from "react";
import type { CreditPack } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { billingQuery, walletQuery } from "~/pages/api/credits.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { useActiveOrganizationId } from "~/pages/base/active-ids.ts";
import { openExternalUrl } from "~/pages/platform/media.ts";
import { loadedLater } from "~/pages/ui/loaded-later.tsx";
import { formatCredits } from "~/pages/ui/money.ts";
import { type PendingTopUp, purchasableCreditPacks, topUpArrived } from "./credit-rules.ts";
import { checkoutEnd, usePayment } from "./use-payment.ts";

const BuyCreditsDialog = loadedLater(async () => (await import("./buy-credits-dialog.tsx")).BuyCreditsDialog);

interface BuyCredits {
  /** The organization can buy credits, and this person may. */
  readonly buys: boolean;
  readonly buy: () => void;
  /** Has to stand somewhere on the page. */
  readonly dialog: ReactNode;
}

/** Sells credits beyond the plan's, wherever somebody runs out of them. It owns a purchase from its start to its end. */
export function useBuyCredits(enabled = true): BuyCredits {
  const organizationId = useActiveOrganizationId();
  const queries = useQueryClient();
  /** Unknown until it is first opened. */
  const [isOpen, setOpen] = useState<boolean>();

  const billing = useQuery(billingQuery(enabled ? organizationId : ""));
  const packs = enabled ? purchasableCreditPacks(billing.data) : [];
  const payment = usePayment({
    about: ["top-up", organizationId],
    query: walletQuery(packs.length > 0 ? organizationId : ""),
    hasArrived: topUpArrived,
    isShown: isOpen === true,
    lateText: ({ micros }) => `Added ${formatCredits(micros)}`,
    async begin({ webProduct, creditMicros }: CreditPack, signal): Promise<PendingTopUp> {
      // An earlier purchase may have been paid since the wallet was last read.
      const { grants } = await queries.fetchQuery({ ...walletQuery(organizationId), staleTime: 0 });
      const known = new Set(grants.map(({ id }) => id));
      const { url, expiresAt } = await billingClient.createTopUp(
        { organizationId, product: webProduct },
        { signal },
      );
      signal.throwIfAborted();
      const opened = await openExternalUrl(() => url);
      return { micros: creditMicros, until: checkoutEnd(expiresAt), checkout: { url, opened }, known };
    },
  });
  const { isPaid } = payment;
  useEffect(() => {
    if (isPaid) void queries.invalidateQueries({ queryKey: queryKeys.wallet(organizationId, "activity") });
  }, [queries, organizationId, isPaid]);
  const buys = packs.length > 0 && payment.data !== undefined;
  return {
    buys,
    buy: () => {
      setOpen(true);
      void queries.invalidateQueries({ queryKey: queryKeys.wallet(organizationId) });
    },
    dialog: buys && isOpen !== undefined && (
      <BuyCreditsDialog
        open={isOpen}
        onClose={() => {
          payment.giveUp();
          setOpen(false);
        }}
        onClosed={payment.forget}
        packs={packs}
        onSubmit={(pack) => void payment.start(pack)}
        submitting={payment.submitting !== undefined}
        error={payment.error}
        hasClosed={payment.hasClosed}
        toppingUp={payment.awaited}
        added={isPaid}
      />
    ),
  };
}

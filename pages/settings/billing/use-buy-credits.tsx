import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { lazy, type ReactNode, Suspense, useEffect, useRef, useState } from "react";
import type { CreditPack } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { billingQuery, useActiveOrganizationId, walletQuery } from "~/pages/api/credits.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { openExternalUrl } from "~/pages/platform/media.ts";
import { type PendingTopUp, purchasableCreditPacks, topUpArrived } from "./credit-rules.ts";
import { paymentPollMs } from "./payment-waiting.tsx";
import { useDeadline } from "./use-deadline.ts";

const BuyCreditsDialog = lazy(async () => ({
  default: (await import("./buy-credits-dialog.tsx")).BuyCreditsDialog,
}));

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
  const [toppingUp, setToppingUp] = useState<PendingTopUp>();
  const [hasClosed, setClosed] = useState(false);

  const billing = useQuery(billingQuery(enabled ? organizationId : ""));
  const packs = enabled ? purchasableCreditPacks(billing.data) : [];
  const wallet = useQuery({
    ...walletQuery(packs.length > 0 ? organizationId : ""),
    refetchInterval: ({ state: { data } }) =>
      toppingUp && !topUpArrived(toppingUp, data) ? paymentPollMs : false,
  });
  const isAdded = !!toppingUp && topUpArrived(toppingUp, wallet.data);
  useEffect(() => {
    if (isAdded) void queries.invalidateQueries({ queryKey: queryKeys.wallet(organizationId, "activity") });
  }, [queries, organizationId, isAdded]);
  useDeadline(isAdded ? undefined : toppingUp?.expires, () => {
    setToppingUp(undefined);
    setClosed(true);
  });

  const attempt = useRef<AbortController>(undefined);
  const checkout = useMutation({
    async mutationFn({ webProduct, creditMicros }: CreditPack) {
      const { signal } = (attempt.current = new AbortController());
      // An earlier purchase may have been paid since the wallet was last read.
      const { grants } = await queries.fetchQuery({ ...walletQuery(organizationId), staleTime: 0 });
      const known = new Set(grants.map(({ id }) => id));
      const { url, expiresAt } = await billingClient.createTopUp(
        { organizationId, product: webProduct },
        { signal },
      );
      signal.throwIfAborted();
      const opened = await openExternalUrl(() => url);
      const expires = expiresAt ? timestampDate(expiresAt) : new Date();
      if (!signal.aborted) setToppingUp({ micros: creditMicros, url, expires, opened, known });
    },
  });
  const buys = packs.length > 0 && wallet.data !== undefined;
  return {
    buys,
    buy: () => {
      setOpen(true);
      void queries.invalidateQueries({ queryKey: queryKeys.wallet(organizationId) });
    },
    dialog: buys && isOpen !== undefined && (
      <Suspense>
        <BuyCreditsDialog
          open={isOpen}
          onClose={() => {
            attempt.current?.abort();
            checkout.reset();
            setOpen(false);
          }}
          // What it shows stays until it is gone.
          onClosed={() => {
            setToppingUp(undefined);
            setClosed(false);
          }}
          packs={packs}
          onSubmit={(pack) => {
            setClosed(false);
            checkout.mutate(pack);
          }}
          submitting={checkout.isPending}
          error={checkout.error}
          hasClosed={hasClosed}
          toppingUp={toppingUp}
          added={isAdded}
        />
      </Suspense>
    ),
  };
}

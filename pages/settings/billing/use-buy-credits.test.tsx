import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { QueryClient, QueryClientProvider, useQuery } from "@tanstack/react-query";
import { act, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { GetSessionResponseSchema } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import {
  CreateTopUpResponseSchema,
  GetBillingResponseSchema,
} from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { GetWalletResponseSchema, GrantSource } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { walletClient } from "~/pages/api/clients/wallet.ts";
import { walletQuery } from "~/pages/api/credits.ts";
import { sessionQuery } from "~/pages/api/queries.ts";
import * as platform from "~/pages/platform/media.ts";
import { useBuyCredits } from "./use-buy-credits.tsx";

function Shop() {
  const { buys, buy, dialog } = useBuyCredits();
  const { data: wallet } = useQuery(walletQuery("acme"));
  return (
    <>
      {buys && <button onClick={buy}>Buy credits</button>}
      <p>{wallet?.grants.length} purchases</p>
      {dialog}
    </>
  );
}

test("credits of an earlier purchase don't confirm the payment of the next one", async () => {
  const creditMicros = 5_000_000n;
  const grants: string[] = [];
  vi.spyOn(walletClient, "getWallet").mockImplementation(async () =>
    create(GetWalletResponseSchema, {
      grants: grants.map((id) => ({ id, source: GrantSource.TOP_UP, amountMicros: creditMicros })),
    }),
  );
  vi.spyOn(billingClient, "getBilling").mockResolvedValue(
    create(GetBillingResponseSchema, { packs: [{ webProduct: "small", creditMicros, priceMicros: 1n }] }),
  );
  vi.spyOn(billingClient, "createTopUp").mockResolvedValue(
    // By the clock of this Mac, which is ahead, the payment page has closed already.
    create(CreateTopUpResponseSchema, { expiresAt: timestampFromMs(Date.now() - 3_600_000) }),
  );
  vi.spyOn(platform, "openExternalUrl").mockResolvedValue(true);
  const queries = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } });
  const session = create(GetSessionResponseSchema, { activeOrganizationId: "acme" });
  queries.setQueryData(sessionQuery.queryKey, session);
  const look = () => act(() => queries.invalidateQueries({ queryKey: walletQuery("acme").queryKey }));
  render(
    <QueryClientProvider client={queries}>
      <Shop />
    </QueryClientProvider>,
  );
  await userEvent.click(await screen.findByRole("button", { name: "Buy credits" }));
  const pay = await screen.findByRole("button", { name: "Continue to payment" });
  // Paid in the browser after its dialog was closed.
  grants.push("earlier");
  // A double click opens one checkout, and its second half doesn't close what waits for the payment.
  act(() => {
    pay.click();
    pay.click();
  });
  await screen.findByText("Waiting for your payment");
  expect(billingClient.createTopUp).toHaveBeenCalledTimes(1);
  await userEvent.click(document.querySelector(".dialog-backdrop")!);
  await look();
  await screen.findByText("1 purchases");
  expect(screen.queryByText("Waiting for your payment")).not.toBeNull();
  grants.push("bought");
  await look();
  await screen.findByText("Payment confirmed. The credits are ready to use.");
});

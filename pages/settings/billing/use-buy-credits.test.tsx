/*
 * Plays credit purchases through the real hook, dialog, payment watch and toasts, with the wallet,
 * the billing calls and the browser replaced by mocks. Each test opens its own app, and a payment
 * is a grant added to that app's wallet followed by a refetch. The tests leave the purchase at
 * different moments and check that a payment is told once, in the dialog if it is still open and
 * as a toast if not.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { QueryClient, QueryClientProvider, useQuery } from "@tanstack/react-query";
import { act, render, screen, waitFor } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import type { ReactNode } from "react";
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
import { useActiveOrganizationId } from "~/pages/base/active-ids.ts";
import * as platform from "~/pages/platform/media.ts";
import { Toaster } from "~/pages/ui/toast.tsx";
import { PaymentWatch } from "./payment-watch.tsx";
import { useBuyCredits } from "./use-buy-credits.tsx";

/**
 * The toast and the "Added 5,000 credits" that told() looks for show this amount, so the two have
 * to change together.
 */
const creditMicros = 5_000_000n;

/**
 * The smallest page that can sell credits. Its count of purchases is what look() waits for to know
 * that the refetched wallet has been drawn.
 */
function Shop() {
  const { buys, buy, dialog } = useBuyCredits();
  const { data: wallet } = useQuery(walletQuery(useActiveOrganizationId()));
  return (
    <>
      {buys && <button onClick={buy}>Buy credits</button>}
      <p>{wallet?.grants.length} purchases</p>
      {dialog}
    </>
  );
}

/**
 * Gives each app an organization of its own, so that nothing kept by organization id carries over
 * from one test to the next.
 */
let organizations = 0;

/** The app of an organization that hasn't bought anything yet. The shop is one of its pages. */
function openApp() {
  const organizationId = `organization ${(organizations += 1)}`;
  // The wallet mock reads this array on each call, so a payment has to add to it rather than
  // replace it.
  const grants: string[] = [];
  vi.spyOn(walletClient, "getWallet").mockImplementation(async () =>
    create(GetWalletResponseSchema, {
      grants: grants.map((id) => ({ id, source: GrantSource.TOP_UP, amountMicros: creditMicros })),
    }),
  );
  // The hook offers no purchase without a pack, so one is needed for the button to appear.
  vi.spyOn(billingClient, "getBilling").mockResolvedValue(
    create(GetBillingResponseSchema, { packs: [{ webProduct: "small", creditMicros, priceMicros: 1n }] }),
  );
  // Numbers the addresses, so that each checkout has one of its own.
  let checkouts = 0;
  const createTopUp = vi.spyOn(billingClient, "createTopUp").mockImplementation(async () => {
    checkouts += 1;
    return create(CreateTopUpResponseSchema, {
      url: `https://pay.example/${checkouts}`,
      // By the clock of this Mac, which is ahead, the payment page has closed already.
      expiresAt: timestampFromMs(Date.now() - 3_600_000),
    });
  });
  // Runs the callback that finds the address but opens nothing, and reports success.
  const openBrowser = vi.spyOn(platform, "openExternalUrl").mockImplementation(async (find) => {
    await find();
    return true;
  });
  // Keeps cached data from going stale by itself, so a new grant is seen when something
  // invalidates the wallet or asks for it afresh, as begin does.
  const queries = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } });
  const session = create(GetSessionResponseSchema, { activeOrganizationId: organizationId });
  queries.setQueryData(sessionQuery.queryKey, session);
  // The watch and the toasts stand beside the page, not in it, so they outlive the shop when
  // show() replaces it.
  const app = (page: ReactNode) => (
    <QueryClientProvider client={queries}>
      {page}
      <PaymentWatch />
      <Toaster />
    </QueryClientProvider>
  );
  const { rerender } = render(app(<Shop />));
  return {
    createTopUp,
    openBrowser,
    show: (page: ReactNode) => rerender(app(page)),
    pressBuy: async () => userEvent.click(await screen.findByRole("button", { name: "Buy credits" })),
    goOnToPay: async () =>
      userEvent.click(await screen.findByRole("button", { name: "Continue to payment" })),
    // Refetches without a new payment. It needs the shop on the page, since it waits for the count
    // there.
    look: async () => {
      await act(() => queries.invalidateQueries({ queryKey: walletQuery(organizationId).queryKey }));
      await screen.findByText(`${grants.length} purchases`);
    },
    // The grant is added before the first await, so it is in the wallet at once even for a caller
    // that doesn't wait.
    pay: async (id: string) => {
      grants.push(id);
      await act(() => queries.invalidateQueries({ queryKey: walletQuery(organizationId).queryKey }));
    },
  };
}

/** The toasts that tell of credits. */
const told = () => screen.queryAllByText("Added 5,000 credits", { selector: ".toast *" });

test("credits of an earlier purchase don't confirm the payment of the next one", async () => {
  const { createTopUp, pressBuy, look, pay } = openApp();
  await pressBuy();
  const goOn = await screen.findByRole("button", { name: "Continue to payment" });
  // Paid in the browser after its dialog was closed.
  void pay("earlier");
  // A double click opens one checkout, and its second half doesn't close what waits for the payment.
  act(() => {
    // Both clicks share one act, so no render comes between them and the second one meets the same
    // button.
    goOn.click();
    goOn.click();
  });
  await screen.findByText("Waiting for your payment");
  expect(createTopUp).toHaveBeenCalledTimes(1);
  await userEvent.click(document.querySelector(".dialog-backdrop")!);
  // The wallet now shows 1 purchase. The checkout began with a fresh read that already had
  // "earlier" in it, so that grant counts as known and the wait goes on.
  await look();
  expect(screen.queryByText("Waiting for your payment")).not.toBeNull();
  await pay("bought");
  await screen.findByText("Payment confirmed. The credits are ready to use.");
});

type App = ReturnType<typeof openApp>;

// Each row leaves in its own way and ends with the purchase unpaid. The shared test then pays and
// expects the same single toast.
test.each<[string, (app: App) => Promise<void>]>([
  [
    "leaves the page",
    async ({ goOnToPay, show }) => {
      await goOnToPay();
      await screen.findByText("Waiting for your payment");
      show(<p>Another page</p>);
    },
  ],
  [
    "leaves the page before there is a checkout",
    async ({ createTopUp, openBrowser, goOnToPay, show }) => {
      let answer = () => {};
      const checkout = create(CreateTopUpResponseSchema, { url: "https://pay.example/late" });
      // The promise runs its callback at once, so answer is the real resolver before anybody calls
      // it. The checkout hangs until the page is gone.
      createTopUp.mockReturnValue(new Promise((resolve) => (answer = () => resolve(checkout))));
      await goOnToPay();
      show(<p>Another page</p>);
      answer();
      // The opened browser shows that the purchase went on without its page; paying before that
      // would come too early.
      await waitFor(() => expect(openBrowser).toHaveBeenCalled());
    },
  ],
  [
    "closes the dialog",
    async ({ goOnToPay }) => {
      await goOnToPay();
      await screen.findByText("Waiting for your payment");
      await userEvent.keyboard("{Escape}");
    },
  ],
  [
    "closes the dialog while the browser opens",
    async ({ openBrowser, goOnToPay }) => {
      let finish = () => {};
      openBrowser.mockReturnValue(new Promise((resolve) => (finish = () => resolve(true))));
      await goOnToPay();
      // Makes sure that Escape falls after the checkout was created and before the browser call
      // has answered.
      await waitFor(() => expect(openBrowser).toHaveBeenCalled());
      await userEvent.keyboard("{Escape}");
      finish();
    },
  ],
  [
    "closes the dialog right before the clock jumps ahead",
    async ({ goOnToPay, look }) => {
      await goOnToPay();
      await screen.findByText("Waiting for your payment");
      await userEvent.keyboard("{Escape}");
      // Only Date is faked, as waitFor and the app still need running timers. 7 * 86_400_000
      // milliseconds puts the clock seven days ahead.
      vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 7 * 86_400_000 });
      // Lets the app read the wallet under the new time while it still has 0 purchases, before the
      // payment arrives.
      await look();
    },
  ],
])("whoever %s and pays all the same is told once that the credits are there", async (_, leave) => {
  const app = openApp();
  await app.pressBuy();
  await leave(app);
  // While the dialog stands, the confirmation could appear there instead of as a toast.
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());
  await app.pay("bought");
  await waitFor(() => expect(told()).toHaveLength(1));
  // Nothing of it is left for the next purchase.
  app.show(<Shop />);
  await app.pressBuy();
  // The offer to pay, rather than the wait, shows that the last purchase is over.
  await screen.findByRole("button", { name: "Continue to payment" });
  expect(told()).toHaveLength(1);
});

test("whoever comes back to a purchase finds it as it was, and begins no second one", async () => {
  const { createTopUp, pressBuy, goOnToPay, show, pay } = openApp();
  await pressBuy();
  await goOnToPay();
  await screen.findByText("Waiting for your payment");
  // Unmounts the shop, so the purchase can only be found again if it is kept outside the page.
  show(<p>Another page</p>);
  show(<Shop />);
  await pressBuy();
  await screen.findByText("Waiting for your payment");
  expect(createTopUp).toHaveBeenCalledTimes(1);
  await pay("bought");
  await screen.findByText("Payment confirmed. The credits are ready to use.");
  // The dialog has told of it already, so no toast may repeat it.
  expect(told()).toEqual([]);
});

test("whoever may have paid already hears so before they pay again, and of each payment once", async () => {
  const { pressBuy, goOnToPay, pay } = openApp();
  const mayHavePaid = "If you paid, the credits are added here once the payment goes through.";
  await pressBuy();
  expect(screen.queryByText(mayHavePaid)).toBeNull();
  await goOnToPay();
  await screen.findByText("Waiting for your payment");
  // Leaves a first checkout unpaid but still payable, which is why the next dialog has to warn.
  await userEvent.keyboard("{Escape}");
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());
  await pressBuy();
  await screen.findByText(mayHavePaid);
  await goOnToPay();
  await screen.findByText("Waiting for your payment");
  await pay("one");
  await userEvent.click(await screen.findByRole("button", { name: "Done" }));
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());
  expect(told()).toEqual([]);
  // The first payment would have arrived before this one.
  await pressBuy();
  await screen.findByRole("button", { name: "Continue to payment" });
  expect(screen.queryByText(mayHavePaid)).toBeNull();
  await userEvent.keyboard("{Escape}");
  // Arrives with the dialog closed and nothing new begun, and is still told, once, by a toast.
  await pay("other");
  await waitFor(() => expect(told()).toHaveLength(1));
});
